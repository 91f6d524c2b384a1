import { useEffect, useEffectEvent, useRef } from 'react'
import type { Listed, PagedSource } from '../../backend/pagedSource.ts'
import { useSource } from '../../backend/source.ts'
import { useNextPage } from '../useNextPage.ts'
import styles from './NextPage.module.css'
import { ProgressRing } from './Progress.tsx'

/** Stands below the entries of a list in pages, and loads the next page as the list's end comes near. */
export function NextPage<Item extends Listed>({ of: list }: { of: PagedSource<Item> }) {
  const { hasMore, isLoading, loadMore } = useNextPage(list)
  const count = useSource(list).data?.length
  return (
    <>
      {isLoading && <div className={styles.loading}><ProgressRing size={28} /></div>}
      {hasMore && <EndOfPage key={count} onNear={loadMore} />}
    </>
  )
}

/** Tells when the end of the list comes near; after a failure, when it comes near once more. */
function EndOfPage({ onNear }: { onNear: () => void }) {
  const end = useRef<HTMLDivElement>(null)
  const whenNear = useEffectEvent(onNear)
  useEffect(() => {
    if (!end.current) return
    const root = end.current.closest('main')
    const observer = new IntersectionObserver(
      ([entry]) => { if (entry?.isIntersecting) whenNear() }, { root, rootMargin: '0px 0px 200px' },
    )
    observer.observe(end.current)
    return () => observer.disconnect()
  }, [])
  return <div ref={end} />
}
