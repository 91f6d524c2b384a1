import { trimToNull } from '../../core/formats.ts'
import type { AppFormLookupState } from '../../core/kinds.ts'
import { isPackageId } from '../../core/storePage.ts'
import { playDetailsUrl } from '../../platform/device.ts'
import type { AppListing } from '../../records/appListing.ts'
import { nameNeedsReplacing } from '../deviceIconCheck.ts'
import { isIconLink } from './iconLink.ts'
import type { PendingCapture } from './pendingCapture.ts'
import { extractPackageId } from './playListing.ts'

/** What the owner types. */
export interface AppFormFields {
  link: string
  packageName: string
  name: string
  iconLink: string
  notes: string
  testUsername: string
  testPassword: string
}

export interface AppFormState extends AppFormFields {
  /** The closed test's link: loaded and sent back, never shown. */
  optinUrl: string
  /** As the server has them. Unknown after a restored form, so that the next save sends them again. */
  savedTestUsername: string | undefined
  savedTestPassword: string | undefined
  /** The app's name on its store page. */
  storeName: string | undefined
  /** What the form filled in by itself, and may replace. */
  automaticName: string | undefined
  automaticIconLink: string | undefined
  /** An icon cut out of a screenshot is sent as such while the icon field holds it. */
  screenshotIconLink: string | undefined
  lookupState: AppFormLookupState
  /** Whose store page was read last: its link starts no new lookup. */
  lookedUpPackage: string | undefined
  /** One icon at a time is on its way: cut from a screenshot, uploaded from the phone or shared into the application. */
  iconWork: 'screenshot' | 'phone' | 'share' | undefined
  isSaving: boolean
}

export const initAppFormState: AppFormState = {
  link: '',
  packageName: '',
  name: '',
  iconLink: '',
  notes: '',
  testUsername: '',
  testPassword: '',
  optinUrl: '',
  savedTestUsername: '',
  savedTestPassword: '',
  storeName: undefined,
  automaticName: undefined,
  automaticIconLink: undefined,
  screenshotIconLink: undefined,
  lookupState: 'idle',
  lookedUpPackage: undefined,
  iconWork: undefined,
  isSaving: false,
}

/** The form of an app that is edited. */
export const prefillFromApp = (app: AppListing): AppFormState => ({
  ...initAppFormState,
  link: app.playUrl,
  packageName: app.packageName,
  name: nameNeedsReplacing(app) ? '' : app.name,
  iconLink: app.iconUrl ?? '',
  notes: app.description ?? '',
  testUsername: app.testUsername ?? '',
  testPassword: app.testPassword ?? '',
  optinUrl: app.optinUrl,
  savedTestUsername: app.testUsername ?? '',
  savedTestPassword: app.testPassword ?? '',
  storeName: app.playName,
  screenshotIconLink: app.iconSource === 'screenshot' ? app.iconUrl : undefined,
  lookedUpPackage: app.packageName,
})

export const pendingCaptureFromForm = (appId: string | undefined, state: AppFormState): PendingCapture => ({
  appId,
  playUrl: state.link.trim(),
  packageName: packageInForm(state),
  name: state.name,
  description: state.notes,
  optinUrl: state.optinUrl,
  iconUrl: state.iconLink.trim(),
  screenshotIconUrl: state.screenshotIconLink,
  testUsername: state.testUsername,
  testPassword: state.testPassword,
})

export const fieldsOfCapture = (capture: PendingCapture): Partial<AppFormState> => ({
  link: capture.playUrl === '' && capture.packageName !== '' ? playDetailsUrl(capture.packageName) : capture.playUrl,
  packageName: capture.packageName,
  name: capture.name,
  iconLink: capture.iconUrl,
  notes: capture.description,
  testUsername: capture.testUsername,
  testPassword: capture.testPassword,
  optinUrl: capture.optinUrl,
  screenshotIconLink: capture.screenshotIconUrl,
  lookedUpPackage: capture.packageName,
  ...(capture.appId === undefined ? {} : { savedTestUsername: undefined, savedTestPassword: undefined }),
})

const fieldNames = ['link', 'packageName', 'name', 'iconLink', 'notes', 'testUsername', 'testPassword'] as const

export const hasSameFields = (a: AppFormFields, b: AppFormFields): boolean =>
  fieldNames.every((name) => a[name].trim() === b[name].trim())

/** Of which app the form speaks; may be no package name yet. */
export const packageInForm = ({ link, packageName }: AppFormFields): string => extractPackageId(link) ?? packageName.trim()

export const hasIcon = ({ iconLink }: AppFormFields): boolean => isIconLink(iconLink.trim())
export const isScreenshotIcon = ({ iconLink, screenshotIconLink }: AppFormState): boolean =>
  iconLink.trim() !== '' && iconLink.trim() === screenshotIconLink

/** Names and icons that were found, for fields that are empty or that the form itself had filled. */
export function applyLookupAutofill(
  state: AppFormState, found: { name?: string | undefined; iconLink?: string | undefined },
): Partial<AppFormState> {
  const name = found.name?.slice(0, longestName)
  const mayName = state.name.trim() === '' || state.name === state.automaticName
  const mayIcon = state.iconLink.trim() === '' || state.iconLink === state.automaticIconLink
  return {
    ...(name !== undefined && mayName && { name, automaticName: name }),
    ...(found.iconLink !== undefined && mayIcon && { iconLink: found.iconLink, automaticIconLink: found.iconLink }),
  }
}

/** Before another app is looked up: what was found for the earlier one goes. */
export const withoutAutomaticValues = (state: AppFormState): Partial<AppFormState> => ({
  ...(state.automaticName === state.name && { name: '' }),
  ...(state.automaticIconLink === state.iconLink && { iconLink: '' }),
  automaticName: undefined,
  automaticIconLink: undefined,
})

export const longestName = 60

export type FieldErrors = Partial<Record<keyof AppFormFields, readonly [vi: string, en: string]>>

export function appFormErrors(state: AppFormState): FieldErrors {
  const link = state.link.trim()
  const packageName = state.packageName.trim()
  const iconLink = state.iconLink.trim()
  const detailsPrefix = playDetailsUrl('')
  const errors: FieldErrors = {}
  if (link === '') errors.link = ['Dán link Play Store của app', 'Paste the app’s Play Store link']
  else if (!link.startsWith(detailsPrefix) || extractPackageId(link) === undefined) {
    errors.link = [`Phải có dạng ${detailsPrefix}<package>`, `Must look like ${detailsPrefix}<package>`]
  }
  if (packageName === '') errors.packageName = ['Nhập package name', 'Enter the package name']
  else if (!isPackageId(packageName)) {
    errors.packageName = ['Package không hợp lệ (vd: com.congty.tenapp)', 'Invalid package (e.g. com.company.appname)']
  }
  if (state.name.trim().length === 1) errors.name = ['Tên app ít nhất 2 ký tự', 'App name must be at least 2 characters']
  if (iconLink !== '' && !isIconLink(iconLink)) {
    errors.iconLink = ['Link icon phải bắt đầu bằng https://', 'Icon link must start with https://']
  }
  return errors
}

/** What `upsert_app` is told. */
export function upsertParameters(appId: string | undefined, state: AppFormState) {
  const packageName = state.packageName.trim()
  const isOptinOfThisApp = state.optinUrl.toLowerCase().includes(packageName.toLowerCase())
  return {
    p_id: appId ?? null,
    p_package: packageName,
    p_name: trimToNull(state.name),
    p_description: trimToNull(state.notes),
    p_icon_url: trimToNull(state.iconLink),
    p_play_url: trimToNull(state.link),
    p_optin_url: isOptinOfThisApp ? trimToNull(state.optinUrl) : null,
    p_icon_source: isScreenshotIcon(state) ? 'screenshot' : 'user',
  }
}
