import { Component, type ComponentType, type ReactNode, useEffect, useState } from 'react'
import { ErrorRetryPanel } from '../ui/controls/ErrorRetryPanel.tsx'
import { Page } from '../ui/controls/Page.tsx'
import { Spinner } from '../ui/controls/Progress.tsx'
import styles from './PageStackView.module.css'

type Load = () => Promise<ComponentType<object>>

const loadedViews = new Map<Load, ComponentType<object>>()

interface LoadedViewProps {
  /** The same function each time: what it gave is kept. */
  load: Load
  props?: object
}

/** A view whose code is loaded on first use. Whatever fails in it ends in a panel with a retry. */
export function LoadedView(loaded: LoadedViewProps) {
  const [attempt, setAttempt] = useState(0)
  return (
    <ViewGuard key={attempt} onRetry={() => setAttempt(attempt + 1)}>
      <View {...loaded} />
    </ViewGuard>
  )
}

function View({ load, props }: LoadedViewProps) {
  const [view, setView] = useState<{ Loaded?: ComponentType<object>; error?: unknown }>({ Loaded: loadedViews.get(load) })
  useEffect(() => {
    if (loadedViews.has(load)) return
    let isShown = true
    load().then(
      (Loaded) => {
        loadedViews.set(load, Loaded)
        if (isShown) setView({ Loaded })
      },
      (error: unknown) => isShown && setView({ error }),
    )
    return () => { isShown = false }
  }, [load])
  if (view.error !== undefined) throw view.error
  return view.Loaded ? <view.Loaded {...props} /> : <div className={styles.loading}><Spinner /></div>
}

interface GuardProps {
  onRetry: () => void
  children: ReactNode
}

class ViewGuard extends Component<GuardProps, { error?: unknown }> {
  override state: { error?: unknown } = {}
  static getDerivedStateFromError = (error: unknown) => ({ error })
  override render() {
    if (!('error' in this.state)) return this.props.children
    return <Page title=""><ErrorRetryPanel error={this.state.error} onRetry={this.props.onRetry} /></Page>
  }
}
