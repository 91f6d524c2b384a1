import { useEffect, useState, type ReactNode } from 'react'

type TimedView = (now: number) => ReactNode

/** Draws its view anew every minute, for ages and remaining times. */
export function MinuteTicker({ children }: { children: TimedView }) {
  const [now, setNow] = useState(() => Date.now())
  useEffect(() => {
    const timer = setInterval(() => setNow(Date.now()), 60_000)
    return () => clearInterval(timer)
  }, [])
  return children(now)
}

interface CountdownBuilderProps {
  /** Milliseconds, as `Date.now()` counts them. */
  deadline: number | undefined
  children: TimedView
}

/** Draws its view anew four times a second until the deadline has passed. Another deadline starts a new view. */
export const CountdownBuilder = (props: CountdownBuilderProps) => <Countdown key={props.deadline} {...props} />

function Countdown({ deadline, children }: CountdownBuilderProps) {
  const [now, setNow] = useState(() => Date.now())
  useEffect(() => {
    if (deadline === undefined || deadline <= Date.now()) return
    const timer = setInterval(() => {
      const time = Date.now()
      if (time >= deadline) clearInterval(timer)
      setNow(time)
    }, 250)
    return () => clearInterval(timer)
  }, [deadline])
  return children(now)
}
