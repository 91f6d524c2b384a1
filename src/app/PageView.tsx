import { Component, type ComponentType, type ReactNode, useEffect, useMemo, useState } from 'react'
import { Page as Scaffold } from '../ui/controls/Page.tsx'
import { ErrorRetryPanel } from '../ui/controls/ErrorRetryPanel.tsx'
import { Spinner } from '../ui/controls/Progress.tsx'
import { NotFoundPage } from './NotFoundPage.tsx'
import type { Page } from './pageStack.ts'
import styles from './PageStackView.module.css'
import { matchRoute, type Route } from './routes.ts'

const loadedScreens = new Map<Route, ComponentType<object>>()

/** One page of the stack. Its screen's code is loaded on first use; whatever fails in it ends in a panel with a retry. */
export function PageView({ page }: { page: Page }) {
  const matched = useMemo(() => matchRoute(page.location, page.extra), [page])
  const [attempt, setAttempt] = useState(0)
  if (!matched) return <NotFoundPage location={page.location.full} />
  return (
    <ScreenGuard key={attempt} onRetry={() => setAttempt(attempt + 1)}>
      <LoadedScreen route={matched.route} props={matched.props} />
    </ScreenGuard>
  )
}

function LoadedScreen({ route, props }: { route: Route; props: object }) {
  const [screen, setScreen] = useState<{ View?: ComponentType<object>; error?: unknown }>({ View: loadedScreens.get(route) })
  useEffect(() => {
    if (loadedScreens.has(route)) return
    let isShown = true
    route.load().then(
      (View) => {
        loadedScreens.set(route, View)
        if (isShown) setScreen({ View })
      },
      (error: unknown) => isShown && setScreen({ error }),
    )
    return () => { isShown = false }
  }, [route])
  if (screen.error !== undefined) throw screen.error
  return screen.View ? <screen.View {...props} /> : <div className={styles.loading}><Spinner /></div>
}

interface GuardProps {
  onRetry: () => void
  children: ReactNode
}

class ScreenGuard extends Component<GuardProps, { error?: unknown }> {
  override state: { error?: unknown } = {}
  static getDerivedStateFromError = (error: unknown) => ({ error })
  override render() {
    if (!('error' in this.state)) return this.props.children
    return <Scaffold title=""><ErrorRetryPanel error={this.state.error} onRetry={this.props.onRetry} /></Scaffold>
  }
}
