import type { Scope } from '../../backend/scope.ts'
import { type Observable, observable } from '../../core/observable.ts'
import type { PagePath } from '../../core/paths.ts'
import type { AppFormState } from './appFormState.ts'

/** What the steps of the form ask of the screen around it. Once that is gone, nothing shows any more. */
export interface FormScreen {
  tell: (vi: string, en: string, options?: { error: boolean }) => void
  tellFailure: (error: unknown) => void
  /** What was typed earlier is back; the owner may not want it. */
  tellRestored: (startOver: () => void) => void
  askToSignIn: () => void
  /** A refusal for want of a slot is explained. */
  tellSaveFailure: (error: unknown) => void
  /** True: use it. False: take the screenshot again. */
  confirmCroppedIcon: (icon: Uint8Array<ArrayBuffer>) => Promise<boolean | undefined>
  /** The system opens its gallery only after a tap. */
  askToPickScreenshot: () => Promise<boolean>
  /** Closes the form; the page, if given, takes its place. */
  leave: (nextPath?: PagePath) => void
}

/**
 * One open form. Its steps are functions over it; most of them wait for the phone or the network, and read the
 * latest state from here afterwards.
 */
export interface AppForm {
  readonly appId: string | undefined
  readonly scope: Scope
  readonly screen: FormScreen
  readonly state: Observable<AppFormState>
  readonly change: (changes: Partial<AppFormState>) => void
  isOpen: boolean
  /** What the form held before anybody typed, or when it was last saved. */
  untouched: AppFormState
  /** A lookup that waits for a pause in typing. */
  lookupTimer: ReturnType<typeof setTimeout> | undefined
  /** The latest question about an app's name and icon: answers to earlier ones no longer count. */
  question: { readonly packageName: string } | undefined
  /** The owner was sent to the store for a screenshot. */
  captureTripStarted: number | undefined
  /** The share whose picture is still on its way here. */
  awaitedShare: number | undefined
}

export function createAppForm(
  scope: Scope, screenNow: () => FormScreen, appId: string | undefined, initial: AppFormState,
): AppForm {
  const state = observable(initial)
  return {
    appId,
    scope,
    get screen() { return screenNow() },
    state,
    change: (changes) => state.set({ ...state.get(), ...changes }),
    isOpen: true,
    untouched: initial,
    lookupTimer: undefined,
    question: undefined,
    captureTripStarted: undefined,
    awaitedShare: undefined,
  }
}
