/*
 * Builds the texts around deleting an app: the question asked beforehand and the message shown
 * afterwards. Both are plain functions that get the translator passed in, so they need no hooks
 * and can run inside an event handler.
 */
import { MdDeleteForever } from 'react-icons/md'
import type { ConfirmOptions } from '../../ui/controls/ConfirmDialog.tsx'
import type { Translate } from '../../ui/strings.ts'
import { plural } from '../../ui/strings/english.ts'

/** Asks owners whether their app may go. */
export function deletionQuestion(t: Translate, name: string, installCount: number): ConfirmOptions {
  // Goes into the English text alone, where 0 gets a sentence of its own; the Vietnamese body puts
  // the number in directly, 0 included.
  const installed = installCount === 0
    ? 'No one is currently installed.'
    : `${plural(installCount, '1 tester', `${installCount} testers`)} currently installed will be notified to uninstall.`
  return {
    icon: <MdDeleteForever className="danger" />,
    title: t(`Xóa "${name}"?`, `Delete "${name}"?`),
    body: t(
      `App, ảnh proof, báo cáo và danh sách tester của app sẽ bị xóa vĩnh viễn — không hoàn tác được. Điểm mọi người đã nhận vẫn giữ nguyên. ${installCount} người đang cài sẽ được báo để gỡ app.`,
      `The app, its proof images, reports and tester list will be deleted permanently — this can’t be undone. Points everyone has earned stay. ${installed}`,
    ),
    confirmLabel: t('Xóa app', 'Delete app'),
    danger: true,
  }
}

export const deletionResult = (t: Translate, notified: number): string => t(
  `Đã xóa app · báo ${notified} tester`,
  `App deleted · ${plural(notified, 'notified 1 tester', `notified ${notified} testers`)}`,
)
