import { Component, type ComponentType, type ReactNode, useEffect, useState } from 'react'
import { NetworkError } from '../core/backendErrors.ts'
import { ErrorRetryPanel } from '../ui/controls/ErrorRetryPanel.tsx'
import { Page } from '../ui/controls/Page.tsx'
import { Spinner } from '../ui/controls/Progress.tsx'
import styles from './PageStackView.module.css'

/** Gives a view, or loads its code when it is first opened. */
export type Load<Props extends object = object> = () => ComponentType<Props> | Promise<ComponentType<Props>>

const loadedViews = new Map<Load, ComponentType<object>>()

interface LoadedViewProps {
  /** The same function each time: what it gave is kept. */
  load: Load
  props?: object
}

interface OwnProps<Props extends object> {
  load: Load<Props>
  /** "Back" closes it although no page lies below. */
  back?: true
}
type TypedProps<Props extends object> = OwnProps<Props> & (object extends Props ? { props?: Props } : { props: Props })

/** A view whose code is loaded on first use. Whatever fails in it ends in a panel with a retry. */
export function LoadedView<Props extends object>(loaded: TypedProps<Props>) {
  const [attempt, setAttempt] = useState(0)
  return (
    <ViewGuard key={attempt} back={loaded.back} onRetry={() => setAttempt(attempt + 1)}>
      <View {...loaded as LoadedViewProps} />
    </ViewGuard>
  )
}

function View({ load, props }: LoadedViewProps) {
  const [given] = useState(() => ({ view: loadedViews.get(load) ?? load() }))
  const [state, setState] = useState<{ Loaded?: ComponentType<object>; error?: unknown }>(
    given.view instanceof Promise ? {} : { Loaded: given.view },
  )
  useEffect(() => {
    if (!(given.view instanceof Promise)) return
    let isShown = true
    given.view.then(
      (Loaded) => {
        loadedViews.set(load, Loaded)
        if (isShown) setState({ Loaded })
      },
      (cause: unknown) => isShown && setState({ error: new NetworkError('The code of a view did not arrive', { cause }) }),
    )
    return () => { isShown = false }
  }, [given, load])
  if (state.error !== undefined) throw state.error
  return state.Loaded ? <state.Loaded {...props} /> : <div className={styles.loading}><Spinner /></div>
}

interface GuardProps {
  back?: true
  onRetry: () => void
  children: ReactNode
}

class ViewGuard extends Component<GuardProps, { error?: unknown }> {
  override state: { error?: unknown } = {}
  static getDerivedStateFromError = (error: unknown) => ({ error })
  override render() {
    if (!('error' in this.state)) return this.props.children
    return <Page title="" back={this.props.back}><ErrorRetryPanel error={this.state.error} onRetry={this.props.onRetry} /></Page>
  }
}
