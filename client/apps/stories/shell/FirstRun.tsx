import { useEffect, useState } from 'preact/hooks'
import Welcome from '../welcome/Welcome'
import type { App } from './app'
import { Account } from './overlays'

export type FirstStep = 'cover' | 'kid'

type FirstRunProps = { app: App; start: FirstStep; finish: () => void }

/** What a new family sees: the cover, its child, and the way back to stories that it had before. */
export default function FirstRun({ app, start, finish }: FirstRunProps) {
  const { screen } = app
  const isSigningIn = screen?.overlay === 'account'
  const [hasSignedIn, setSignedIn] = useState(false)
  // A family that is back needs no first run, once it has read that it is.
  useEffect(() => {
    if (hasSignedIn && !isSigningIn) finish()
  }, [hasSignedIn, isSigningIn])
  return (
    <>
      <Welcome
        start={start}
        onClose={finish}
        onSignIn={() => app.open({ overlay: 'account', how: 'login' })}
        onSaved={app.family.reloadAll}
        onPlay={(id) => {
          finish()
          app.openPlayer(id, 'welcome')
        }}
        onEdit={() => {
          finish()
          const [kid, ...others] = app.view.kids
          if (kid && others.length === 0) app.openHeroCard(kid)
          else app.selectTab('world')
        }}
      />
      {isSigningIn && (
        <Account
          how="login"
          onClose={() => app.close(screen)}
          onChanged={() => {
            setSignedIn(true)
            return app.afterAccountChange()
          }}
        />
      )}
    </>
  )
}
