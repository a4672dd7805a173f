export type WelcomeProps = {
  start?: 'cover' | 'kid'
  onClose: () => void
  onSignIn: () => void
  onSaved: () => Promise<void>
  onPlay: (storyId: string, title: string) => void
  onEdit: () => void
}

export default function Welcome({ onClose }: WelcomeProps) {
  return (
    <button type="button" onClick={onClose}>
      Fenwyn
    </button>
  )
}
