import { useState } from 'react'
import { useScope } from '../backend/scope.ts'
import { signedInUser } from '../backend/session.ts'
import { writePreference } from '../backend/settings.ts'
import { randomHex } from '../core/randomHex.ts'
import { openedPreferences } from '../platform/preferences.ts'
import { useDialogs } from '../ui/controls/dialogs.tsx'
import { useText } from '../ui/strings.ts'
import { useBusyAction } from '../ui/useBusyAction.ts'
import { useIsMounted } from '../ui/useIsMounted.ts'
import type { Mission } from './mission.ts'
import { myMissionsProvider, refreshAfterMissionChange } from './missionSources.ts'

interface Creation {
  /** Tells what it costs, and asks whether to go on. */
  confirm: () => Promise<boolean>
  create: (formId: string) => Promise<Mission>
  /** Only while the form is open. */
  onCreated: (mission: Mission) => void
}

/**
 * For forms of new missions, which their owner pays for. Each names itself, and whatever it sends makes one mission. The phone
 * keeps that name until an answer has come: when a form was left without one, the next form tells what had become of it.
 */
export function useCreateOnce(onError: (error: unknown) => void) {
  const t = useText()
  const scope = useScope()
  const dialogs = useDialogs()
  const isMounted = useIsMounted()
  const [formId, setFormId] = useState(() => randomHex(16))
  const { run, isBusy } = useBusyAction((error) => {
    // It may have been made all the same.
    void scope.refresh(myMissionsProvider)
    onError(error)
  })
  const unanswered = `unanswered_mission ${signedInUser.get()?.userId}`

  async function findUnanswered(): Promise<Mission | undefined> {
    const sent = openedPreferences().get(unanswered)
    if (typeof sent !== 'string' || sent === formId) return undefined
    await scope.refresh(myMissionsProvider)
    return (await scope.fetch(myMissionsProvider)).find((mission) => mission.formId === sent)
  }

  async function isMeant(): Promise<boolean> {
    const earlier = await findUnanswered()
    if (!earlier) return true
    const isAnother = await dialogs.confirm({
      title: t('Tạo thêm một nhiệm vụ nữa?', 'Create another mission?'), confirmLabel: t('Tạo thêm', 'Create another'),
      body: t(
        `Nhiệm vụ "${earlier.title}" bạn gửi lần trước thật ra đã được tạo.`,
        `"${earlier.title}", which you sent last time, was created after all.`,
      ),
    })
    writePreference(unanswered, null)
    return isAnother
  }

  async function createOnce({ confirm, create, onCreated }: Creation): Promise<void> {
    let goesOn = false
    await run(async () => { goesOn = await isMeant() })
    if (!goesOn || !(await confirm()) || !isMounted()) return
    await run(async () => {
      // A phone that is full keeps nobody from it.
      await openedPreferences().set(unanswered, formId).catch(() => undefined)
      const mission = await create(formId)
      writePreference(unanswered, null)
      setFormId(randomHex(16))
      refreshAfterMissionChange(scope)
      if (isMounted()) onCreated(mission)
    })
  }

  return { createOnce, isBusy: isBusy() }
}
