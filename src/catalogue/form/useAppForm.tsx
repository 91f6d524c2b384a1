/*
 * Builds one form object per mounted view and keeps the component in step with its state. The form
 * is created once with a function for reaching the screen rather than with the screen's tools
 * themselves, since language, dialogs and navigation come from hooks and may change with a render.
 * Steps of the form that run long after that render call this function and get the toasts, dialogs
 * and routes of the latest committed one. State flows the other way, from the form's own store
 * through a subscription into React.
 */
import { useCallback, useEffect, useRef, useState, useSyncExternalStore } from 'react'
import { MdOutlineScreenshot } from 'react-icons/md'
import { useScope } from '../../backend/scope.ts'
import { useDialogs } from '../../ui/controls/dialogs.tsx'
import { useToast } from '../../ui/controls/toast.ts'
import { useNavigation } from '../../ui/navigation.ts'
import { useText } from '../../ui/strings.ts'
import { usePerkLimitError } from '../perkLimits.tsx'
import { type AppForm, createAppForm, type FormScreen } from './appForm.ts'
import type { AppFormState } from './appFormState.ts'
import { CroppedIconDialog } from './CroppedIconDialog.tsx'
import { startAppForm } from './formLife.ts'

/** One app form for as long as its view is there. */
export function useAppForm(appId: string | undefined, initial: () => AppFormState): { form: AppForm; state: AppFormState } {
  const scope = useScope()
  const screenNow = useFormScreen()
  // The function passed to `useState` runs for the first render only, so a later change of `appId`
  // or `initial` has no effect on a form that exists. Showing another app needs a fresh mount, for
  // example through a different `key`.
  const [form] = useState(() => createAppForm(scope, screenNow, appId, initial()))
  const state = useSyncExternalStore(form.state.subscribe, form.state.get)

  // Starting waits for the effect, so rendering itself sets nothing going. What `startAppForm`
  // returns becomes the effect's cleanup, and `form` keeps its identity, so the effect isn't
  // repeated by ordinary renders.
  useEffect(() => startAppForm(form), [form])
  return { form, state }
}

/** How the form's steps reach the screen: always as it is now, in its present language. */
function useFormScreen(): () => FormScreen {
  const t = useText()
  const { showToast, showErrorToast } = useToast()
  const dialogs = useDialogs()
  const { pop, push, replace } = useNavigation()
  const showPerkLimitError = usePerkLimitError()
  const current: FormScreen = {
    tell: (vi, en, options) => showToast(t(vi, en), options),
    tellFailure: showErrorToast,
    tellRestored: (startOver) => showToast(t('Đã khôi phục những gì bạn nhập dở.', 'What you had typed is back.'), {
      action: t('Bắt đầu lại', 'Start over'), onAction: startOver,
    }),
    // Navigation isn't waited for: the toast is raised first, then the sign-in page is pushed on
    // top, which leaves the form's page in the history to come back to.
    askToSignIn() {
      showToast(t('Đăng nhập để đăng app. Những gì bạn nhập vẫn còn đây.', 'Sign in to post your app. What you typed stays here.'))
      void push('/login')
    },
    tellSaveFailure: (error) => showPerkLimitError(error, 'app'),
    // Resolves to what the dialog hands to `close`, or to undefined when it is left without an
    // answer; a caller has to count undefined as no.
    confirmCroppedIcon: (icon) => dialogs.open<boolean>((close) => <CroppedIconDialog icon={icon} onClose={close} />),
    askToPickScreenshot: () => dialogs.confirm({
      icon: <MdOutlineScreenshot />,
      title: t('Lấy icon từ ảnh vừa chụp?', 'Take the icon from your screenshot?'),
      body: t(
        'Chọn ảnh vừa chụp Play Store, app tự cắt icon.',
        'Pick the Play Store screenshot you just took and the icon is cropped automatically.',
      ),
      confirmLabel: t('Chọn ảnh', 'Pick it'),
    }),
    // Without a path this goes back one page. With one, the form's entry in the history is
    // replaced, so that Back from the next page doesn't lead into a finished form.
    leave(nextPath) {
      if (nextPath === undefined) pop()
      else replace(nextPath)
    },
  }
  const latest = useRef(current)
  // There is no dependency list on purpose: the effect runs after each committed render and puts
  // the newest closures into the ref. With an empty list the form would go on speaking the
  // language of the first render.
  useEffect(() => { latest.current = current })
  // The getter keeps one identity for the life of the view, while what it returns changes. Call it
  // anew after each wait; a stored result is a snapshot of one render.
  return useCallback(() => latest.current, [])
}
