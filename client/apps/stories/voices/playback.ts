import { useCallback, useEffect, useRef, useState } from 'preact/hooks'

/** Plays one sound at a time, by its address, for as long as the screen stands. */
export function usePlayback() {
  const [playing, setPlaying] = useState<string>()
  const sound = useRef<HTMLAudioElement>(undefined)

  const stop = useCallback(() => {
    sound.current?.pause()
    sound.current = undefined
    setPlaying(undefined)
  }, [])
  useEffect(() => stop, [stop])

  return {
    /** The address of the sound that plays now. */
    playing,
    stop,
    play(url: string) {
      stop()
      const audio = new Audio(url)
      sound.current = audio
      setPlaying(url)
      const end = () => {
        if (sound.current === audio) stop()
      }
      audio.onended = end
      audio.play().catch(end)
    },
  }
}
