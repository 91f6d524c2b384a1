/*
 * Builds the English sentences from figures and ready texts that the caller passes in. Words that
 * change with a count go through `plural`, and the quota sentence takes its ending from a map of
 * actions. No figure is worked out or checked here: what is passed is what is shown.
 */
import type { AppStrings } from '../strings.ts'

/** English has two forms: exactly one, and everything else, 0 included. */
export const plural = (count: number, one: string, other: string): string => (count === 1 ? one : other)

/**
 * Completes "before you can …", so it is a bare verb phrase without a full stop, like the phrases
 * in the map.
 */
const other = 'do this'
/**
 * The keys are wire texts and must not be translated. A `Map` finds only its own entries, so
 * 'toString' gives undefined and falls back to `other`.
 */
const actionPhrases = new Map([
  ['review', 'review reports'],
  ['reply', 'reply to reports'],
  ['new_app', 'post another app'],
  ['mission', 'create a special mission'],
  ['bonus', 'turn on the extra bonus'],
  ['council', 'vote in the Council'],
  ['open_app', 'open your app to testers'],
  ['gift', 'give points'],
  ['view_reports', 'see reports on your apps'],
  ['view_testers', 'see who installed your app'],
])

export const EnglishStrings: AppStrings = {
  localeName: 'en',
  appTitle: 'Quorvel 12',
  notificationChannelName: 'Quorvel 12 notifications',
  notificationChannelDescription: 'Quota reminders, report reviews, rewards/penalties',

  // Each count picks its own form: 0 and 2 give "0 days with reports · 2 testers".
  reportsSummary: (days, testers) =>
    `${days} ${plural(days, 'day', 'days')} with reports · ${testers} ${plural(testers, 'tester', 'testers')}`,

  quotaNotMet: (count, action) =>
    `Quota not met: test ${count} more ${plural(count, 'app', 'apps')} today before you can ` +
    `${actionPhrases.get(action) ?? other}.`,

  // `missing` isn't derived from the other figures: for 1 report of 10 the caller passes 9. The
  // line breaks part paragraphs and show only where the element keeps white space.
  slotHelp: (perSlot, reports, used, needForNext, missing) =>
    `Every ${perSlot} reports you make for other people’s apps (all apps combined) = 1 slot. Rejected, invalid and self-test reports don’t count; reports awaiting review do.\n\n` +
    'Each of these uses 1 slot:\n' +
    '• each app you have posted (your first app is free)\n' +
    '• each special mission still running (scheduled, open, running or paused)\n' +
    '• each app with the owner bonus turned on\n\n' +
    'When a mission ends / is cancelled, a bonus stops or an app is deleted, its slot is freed.\n\n' +
    `You have ${reports} ${plural(reports, 'report', 'reports')} and use ${used} ${plural(used, 'slot', 'slots')}. At ${needForNext} reports you unlock 1 more slot (${missing} to go).`,

  showChipLabel: (text) => `Show chip ${text}`,
  // The minus is part of the text, so `points` is passed as a positive number: 10 and 2 give "−10
  // points · play #2".
  giftSongPlayLine: (points, play) => `−${points} points · play #${play}`,

  paidRewardNoStake: (amount) =>
    `Up to ${amount} per person. When a report is accepted, the app owner transfers the money straight to you (you need a payout account).\n\n` +
    'This mission needs no gold bar stake.',

  // The first paragraph is the same as in `paidRewardNoStake`; a change to the payout wording
  // belongs in both.
  paidRewardGoldStake: (amount) =>
    `Up to ${amount} per person. When a report is accepted, the app owner transfers the money straight to you (you need a payout account).\n\n` +
    'Stake 1 gold bar: refunded as soon as all your submissions are accepted; lost if judged unsuccessful or the streak breaks.',
}
