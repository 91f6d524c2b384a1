/*
 * Turns any thrown value into one sentence to show. A table pairs error classes with writers, and
 * the first class that fits decides; what fits none is shown with its own text, stripped of
 * technical prefixes. Writers get the strings at each call and pick between a Vietnamese and an
 * English text, in that order, so nothing is tied to a language when the module loads. Refusals by
 * the backend are handed on to `backendErrorText`.
 */
import {
  AuthFailure, CloudinaryException, IconCropException, ImageDecodeException, NotSignedInException, ReportImageTooOld,
} from '../core/appErrors.ts'
import type { AuthFailureCode, IconCropReason } from '../core/appErrors.ts'
import { AuthServiceError, BackendError, NetworkError, StorageServiceError, isNetworkError } from '../core/backendErrors.ts'
import { formatTimeDayMonth } from '../core/formats.ts'
import { backendErrorText } from './backendErrorTexts.ts'
import { textIn } from './strings.ts'
import type { AppStrings } from './strings.ts'

/** One sentence for any error, in the language of the strings. An unknown error shows its own text. */
export function errorMessageFor(strings: AppStrings, error: unknown): string {
  for (const rule of rules) {
    // The first match wins, so a rule for a subclass has to stand before the rule for its base
    // class.
    if (error instanceof rule.type) return rule.write(error, strings)
  }
  return plainText(error)
}

/**
 * Rules for different classes share one list, so `write` takes `unknown` here. The `never`
 * arguments let a class with any constructor be a `type`.
 */
type Rule = { type: abstract new (...args: never) => unknown; write: (error: unknown, strings: AppStrings) => string }

/**
 * Ties the writer's parameter to the class while the rule is written down. The cast holds because
 * `errorMessageFor` calls `write` only after `instanceof` succeeded with the same class.
 */
const when = <E extends Error>(
  type: abstract new (...args: never) => E,
  write: (error: E, strings: AppStrings) => string,
): Rule => ({ type, write: (error, strings) => write(error as E, strings) })

/**
 * For errors whose sentence needs nothing from the error itself.
 */
const always = (vi: string, en: string) => (_error: Error, strings: AppStrings) => textIn(strings, vi, en)

const noNetwork = always('Không có kết nối mạng', 'No network connection')

function plainText(error: unknown): string {
  // An error with an empty message shows its name, and a thrown value that is no error is made a
  // string, so undefined reads 'undefined'.
  const text = error instanceof Error ? error.message || error.name : String(error)
  // The first prefix goes only from the very start, the second wherever it first occurs, and once:
  // 'Exception: Boom: Exception: x' becomes 'Boom: Exception: x'.
  return text.replace(/^Error: /, '').replace('Exception: ', '')
}

function tooOldMessage({ number, takenAt, limitHours }: ReportImageTooOld, strings: AppStrings): string {
  const time = formatTimeDayMonth(takenAt)
  return textIn(
    strings,
    `Ảnh ${number} được chụp lúc ${time} (quá ${limitHours} giờ). Hãy chụp màn hình mới trong lúc test hôm nay.`,
    `Image ${number} was taken at ${time} (older than ${limitHours} hours). Take fresh screenshots while testing today.`,
  )
}

/**
 * There is no default branch: each case returns, so with strict type checks a new code without a
 * sentence is a compile error.
 */
function uploadMessage(error: CloudinaryException, strings: AppStrings): string {
  const say = (vi: string, en: string) => textIn(strings, vi, en)
  switch (error.code) {
    case 'limit':
      return say(
        'Hôm nay bạn đã tải lên quá nhiều ảnh. Mai thử lại nha',
        'You have uploaded too many images today. Please try again tomorrow',
      )
    case 'failed':
      // Asked before the general text, so that an upload that broke off for lack of a network
      // reads like any other lost connection.
      if (isNetworkError(error.cause)) return noNetwork(error, strings)
      // Only a missing detail becomes 'unknown'; an empty one leaves the sentence ending after the
      // colon.
      return say('Tải ảnh lên thất bại: ', 'Image upload failed: ') + (error.detail ?? say('không rõ', 'unknown'))
    case 'badResponse':
      return say('Máy chủ ảnh trả về thiếu public_id/url', 'Image server response is missing public_id/url')
    case 'rejected':
      return say('Máy chủ ảnh từ chối (', 'Image server rejected the upload (') +
        `${error.status ?? 0}): ${error.detail ?? ''}`
  }
}

/** The failure's detail stands where the text says `…`. */
const authTexts: Record<AuthFailureCode, readonly [vi: string, en: string]> = {
  googleCanceled: ['Đã hủy đăng nhập Google', 'Google sign-in canceled'],
  googleConfig: [
    'Google Sign-In chưa cấu hình đúng (SHA-1/package/Client ID). …',
    'Google Sign-In is misconfigured (SHA-1/package/Client ID). …',
  ],
  googleUiUnavailable: ['Không mở được giao diện chọn tài khoản Google', 'Could not open the Google account picker'],
  googleOther: ['Lỗi Google: …', 'Google error: …'],
  googleNotReady: [
    'Google chưa phản hồi (hay gặp ngay sau khi cài app). Bấm "Tiếp tục với Google" lần nữa, hoặc đăng nhập qua trình duyệt.',
    'Google did not respond (common right after installing the app). Tap "Continue with Google" again, or sign in via the browser.',
  ],
  invalidCredentials: ['Email hoặc mật khẩu không đúng', 'Incorrect email or password'],
  emailNotConfirmed: [
    'Email chưa được xác nhận. Kiểm tra hộp thư của bạn.',
    'Email not confirmed yet. Check your inbox.',
  ],
  emailRegistered: ['Email này đã đăng ký. Hãy đăng nhập.', 'This email is already registered. Please sign in.'],
  passwordTooShort: ['Mật khẩu phải có ít nhất 6 ký tự', 'Password must be at least 6 characters'],
  rateLimited: ['Thao tác quá nhanh, thử lại sau ít phút', 'Too many attempts, try again in a few minutes'],
  invalidEmail: ['Email không hợp lệ', 'Invalid email'],
  audienceMismatch: [
    'Supabase từ chối token Google (Client ID chưa khớp). Kiểm tra Authorized Client IDs.',
    'Supabase rejected the Google token (Client ID mismatch). Check Authorized Client IDs.',
  ],
  raw: ['…', '…'],
}

function authFailureMessage(failure: AuthFailure, strings: AppStrings): string {
  const [vi, en] = authTexts[failure.code]
  // The detail is given through a function because `replace` would interpret a `$&` in a plain
  // string. Texts without `…` stay as they are, and the detail is dropped.
  const text = textIn(strings, vi, en).replace('…', () => failure.detail ?? '')
  // Without a detail this text would end in the space before its `…`.
  return failure.code === 'googleConfig' ? text.trim() : text
}

/**
 * Vietnamese comes first, as `textIn` expects: the rule below spreads the pair into its arguments.
 */
const iconCropTexts: Record<IconCropReason, readonly [vi: string, en: string]> = {
  unreadable: ['Không đọc được ảnh', 'Could not read the image'],
  notPortrait: [
    'Ảnh không phải màn hình dọc — hãy chụp Play Store khi đang mở app',
    'Not a portrait screenshot — capture the Play Store while the app page is open',
  ],
  notFound: [
    'Không tìm thấy icon trong ảnh. Chụp lại khi Play Store đã hiện đủ tên + icon app.',
    'No icon found in the screenshot. Retake it once the Play Store shows the app name and icon.',
  ],
  monochrome: [
    'Icon trong ảnh chưa tải xong (chỉ 1 màu). Chờ Play hiện icon rồi chụp lại.',
    'The icon hadn’t loaded yet (single color). Wait for Play to show it, then retake.',
  ],
}

/**
 * Built while the module loads, so `when`, `always` and `noNetwork` must be defined above it. The
 * functions that only run later may read it or the text tables from anywhere.
 */
const rules: readonly Rule[] = [
  when(ReportImageTooOld, tooOldMessage),
  when(AuthFailure, authFailureMessage),
  when(NotSignedInException, always('Chưa đăng nhập', 'Not signed in')),
  when(ImageDecodeException, always('Không đọc được ảnh', 'Could not read the image')),
  when(IconCropException, ({ reason }, strings) => textIn(strings, ...iconCropTexts[reason])),
  when(CloudinaryException, uploadMessage),
  when(NetworkError, noNetwork),
  when(BackendError, (error, strings) => backendErrorText(strings, error)),
  when(StorageServiceError, (error, strings) => textIn(strings, 'Lỗi tải ảnh: ', 'Image upload error: ') + error.message),
  when(AuthServiceError, (error) => error.message),
]
