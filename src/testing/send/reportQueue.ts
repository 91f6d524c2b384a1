import { useMemo, useSyncExternalStore } from 'react'
import { signedInUser } from '../../backend/session.ts'
import { observable } from '../../core/observable.ts'
import type { ReportToSend, SubmitProgress } from './reportUpload.ts'

/** A report that is on its way in the background. With an error it waits for its form to be opened again. */
export interface QueuedReport extends ReportToSend {
  /** Empty when it isn't known. */
  readonly appName: string
  readonly testerId: string | undefined
  readonly progress: SubmitProgress
  readonly error?: string
}

/** At most one for each tester and app. It outlives maintenance periods, which begin everything else anew. */
export const reportUploadQueue = observable<readonly QueuedReport[]>([])

const isOwn = ({ testerId }: QueuedReport) => testerId === signedInUser.get()?.userId
export const isOnItsWay = (report: QueuedReport | undefined): boolean => report !== undefined && report.error === undefined

export const queuedReportOf = (appId: string): QueuedReport | undefined =>
  reportUploadQueue.get().find((report) => report.appId === appId && isOwn(report))

/** Of the signed-in user. */
export const useQueuedReport = (appId: string): QueuedReport | undefined =>
  useSyncExternalStore(reportUploadQueue.subscribe, () => queuedReportOf(appId))

const unsentApps = (): string =>
  reportUploadQueue.get().filter((report) => isOwn(report) && !isOnItsWay(report)).map(({ appId }) => appId).join(' ')

/** Apps whose report couldn't be sent. The same list as long as they are the same. */
export function useUnsentReports(): readonly string[] {
  const apps = useSyncExternalStore(reportUploadQueue.subscribe, unsentApps)
  return useMemo(() => apps.split(' '), [apps])
}

export function replaceQueuedReport({ appId, testerId }: QueuedReport, next?: QueuedReport): void {
  const others = reportUploadQueue.get().filter((report) => report.appId !== appId || report.testerId !== testerId)
  reportUploadQueue.set(next ? [...others, next] : others)
}

/** After the app's report went out another way. */
export function clearFailedQueuedReport(appId: string): void {
  const known = queuedReportOf(appId)
  if (known?.error !== undefined) replaceQueuedReport(known)
}
