import { useSyncExternalStore } from 'react'
import type { Observable } from '../../../../core/observable.ts'

export const useObservable = <T,>(source: Observable<T>): T => useSyncExternalStore(source.subscribe, source.get)
