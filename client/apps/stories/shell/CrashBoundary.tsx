import { Component, type ComponentChildren, type ErrorInfo } from 'preact'
import { isNative } from '../../../core/platform/app'
import { quietly } from '../../../core/platform/jobs'
import { reportError } from '../../../core/reports/faults'
import { funnelEvent } from '../../../core/reports/funnel'
import { translate } from '../../../core/text/catalogue'
import controls from '../../../kit/controls.module.css'
import { isModuleFailure } from '../../../kit/moduleFailure'
import { reloadForModule, returnToBuiltIn } from '../updates/modules'
import styles from './CrashBoundary.module.css'

/** Shows a way on instead of an empty page when a screen breaks. */
export class CrashBoundary extends Component<
  { children: ComponentChildren },
  { failed: boolean; reloading: boolean }
> {
  override state = { failed: false, reloading: false }
  private counted = false

  static override getDerivedStateFromError(error: unknown) {
    return { failed: true, reloading: isModuleFailure(error) }
  }

  override async componentDidCatch(error: unknown, info: ErrorInfo) {
    if (isModuleFailure(error)) {
      if ((await reloadForModule(error)) || (await returnToBuiltIn())) return
      this.setState({ reloading: false })
    }
    console.error('Экран упал:', error, info.componentStack)
    if (!this.counted) {
      this.counted = true
      funnelEvent('crash')
      reportError('render', error)
    }
    if (isNative()) await quietly(async () => (await import('../updates/ota')).checkOtaNow())
  }

  override render() {
    if (!this.state.failed) return this.props.children
    if (this.state.reloading) return null
    return (
      <div class={styles.crash} role="alert">
        <p>{translate('err.crashed')}</p>
        <button type="button" class={controls.main} onClick={() => location.reload()}>
          {translate('err.restart')}
        </button>
      </div>
    )
  }
}
