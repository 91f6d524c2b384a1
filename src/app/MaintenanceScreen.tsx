/*
 * Replaces the application with a maintenance screen while `maintenanceNotice` holds a notice, and
 * takes the screen away by clearing it. The screen itself does the asking: its timer, the return
 * to the foreground and the button all run the same check, and they end when it unmounts.
 */
import { type ReactNode, useCallback, useEffect, useSyncExternalStore } from 'react'
import { MdConstruction, MdRefresh } from 'react-icons/md'
import { phone } from '#phone'
import {
  checkBackendHealth, maintenanceNotice, type MaintenanceNotice, maintenancePeriods,
} from '../backend/maintenance.ts'
import { Button } from '../ui/controls/Button.tsx'
import { ProgressRing } from '../ui/controls/Progress.tsx'
import { useAppStrings, useText } from '../ui/strings.ts'
import { useBusyAction } from '../ui/useBusyAction.ts'
import { useIsMounted } from '../ui/useIsMounted.ts'
import { GateScreen } from './GateScreen.tsx'

/** Shows the maintenance screen over the page for as long as the backend is in maintenance. */
export function MaintenanceGate({ children }: { children: ReactNode }) {
  // Both functions are handed over without their object, so they must work without `this`. While
  // there is a notice the children are unmounted, and they start afresh afterwards.
  const notice = useSyncExternalStore(maintenanceNotice.subscribe, maintenanceNotice.get)
  return notice ? <MaintenanceScreen notice={notice} /> : children
}

function MaintenanceScreen({ notice }: { notice: MaintenanceNotice }) {
  const t = useText()
  // Outside Vietnamese, a missing `messageEn` falls back to `message`. If that is missing too, the
  // paragraph is left out and the general text stands alone.
  const text = localizedTextFor(notice, useAppStrings().localeName)
  const { isChecking, check } = useMaintenanceCheck()
  return (
    <GateScreen icon={<MdConstruction />} title={t('Đang bảo trì', 'Under maintenance')}>
      {text !== undefined && <p>{text}</p>}
      <p>
        {t(
          'Máy chủ đang được bảo trì, xong là app tự mở lại. Dữ liệu của bạn vẫn an toàn nha.',
          'The server is under maintenance. The app will reopen by itself when it is done. Your data is safe.',
        )}
      </p>
      {isChecking
        ? <ProgressRing size={28} stroke={3} />
        : <Button wide={false} icon={<MdRefresh />} onClick={check}>{t('Thử lại ngay', 'Retry now')}</Button>}
      <small>{t('App tự thử lại mỗi 30 giây.', 'The app retries every 30 seconds.')}</small>
    </GateScreen>
  )
}

/** The Vietnamese text serves where there is no English one. */
const localizedTextFor = ({ message, messageEn }: MaintenanceNotice, language: string): string | undefined =>
  language === 'vi' ? message : messageEn ?? message

/** Asks the backend every 30 seconds, on every return to the application and on request, one question at a time. */
function useMaintenanceCheck() {
  const { run, isBusy } = useBusyAction()
  const isMounted = useIsMounted()
  // The effect below depends on this function. If it changed with each render, the interval would
  // start over each time and might never reach its 30 seconds.
  const check = useCallback(() => run(async () => {
    // A truthy answer leaves the notice in place. The mount is checked after the wait, because the
    // screen may have gone in the meantime.
    if ((await checkBackendHealth()) || !isMounted()) return
    maintenanceNotice.set(undefined)
    // The count goes up by one for each period that ends here, say from 2 to 3, so its subscribers
    // see a change every time.
    maintenancePeriods.set(maintenancePeriods.get() + 1)
  }), [run, isMounted])
  useEffect(() => {
    const timer = setInterval(check, 30_000)
    const stopListening = phone.onForegroundChange((foreground) => { if (foreground) void check() })
    return () => {
      clearInterval(timer)
      stopListening()
    }
  }, [check])
  return { isChecking: isBusy(), check }
}
