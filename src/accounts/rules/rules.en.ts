/*
 * Turns the current rule figures into the English rule book, ten numbered sections of finished
 * sentences. The caller passes the result of ruleFigures, so a number that an administrator
 * changes shows up with the next call; nothing is kept between calls. Most sentences print a
 * figure directly, while the helpers from figures.ts derive day counts and fee series or leave out
 * sentences about gems. The Vietnamese rules mirror the order of sections and items, and
 * rules.test.ts pairs the two by position. An item that is added, moved or removed here therefore
 * needs the same change there, and the expected item counts in the test as well.
 */
import { formatVnd } from '../../core/formats.ts'
import type { RuleSection } from './content.ts'
import { missionDayFees, releaseCooldownDays, type RuleFigures, whileGemsCount } from './figures.ts'

/**
 * Amounts written out in the text, such as 3 AM, 1 gold bar or "− 2 × cases lost", don't follow
 * the figures and have to be edited by hand in both languages. The 10% steps of the glow fit
 * glowRanks 10: rank 10 keeps 100 − 9 × 10 = 10%. With perkReportsPerSlot at 0, section 9 shrinks
 * from 21 items to 18 and its later items move up, while section 6 keeps its item and drops just
 * the gems from the price. A releaseCooldownMinutes of 4320 reads as 3 days and 4321 as 4, because
 * part days round up.
 */
export const englishRules = (f: RuleFigures): readonly RuleSection[] => [
  {
    title: '1. Purpose',
    items: [
      `Google Play lets a new developer publish an app only after ${f.storeTesters} testers kept it installed for ${f.storeDays} days. Here developers test one another’s apps, so that everyone gets there.`,
      'Test the way you would like to be tested: really use the app, and say honestly what works and what doesn’t.',
    ],
  },
  {
    title: '2. How to join',
    items: [
      `Read the rules and accept them in your profile: +${f.onboarding.rules} points (optional).`,
      `Join the Google Group with the e-mail address you use on the Play Store: +${f.onboarding.group} points. Your membership is verified automatically within ${f.groupVerifyMinutes} minutes.`,
      `Post your own app, with the Google Group as the tester list of its closed test: +${f.onboarding.app} points once that is confirmed.`,
      `Send your first valid test report: +${f.onboarding.report} points.`,
      `Confirm the four points of "How do I get my app tested?" in the FAQ tab: +${f.onboarding.faq} points.`,
      'Each of these rewards is paid once, and to one account per device.',
    ],
  },
  {
    title: '3. Points for testing',
    items: [
      `A valid daily report earns more the longer your streak on that app: ${f.streakPoints.days1To2} points on days 1–2, ${f.streakPoints.days3To8} on days 3–8, ${f.streakPoints.days9To13} on days 9–13, ${f.streakPoints.days14To15} on days 14–15 and ${f.streakPoints.fromDay16} from day 16 on.`,
      'Miss a day and the streak of that app starts again from day 1. Days on which the app is paused don’t break it.',
      'You can send one report per app and day.',
      `The app’s owner has ${f.reviewHours} hours to accept or reject a report. A report that nobody reviews counts as accepted.`,
      `Owners who accept a report on the day it was sent (before 3 AM Vietnam time the next morning) get +${f.reviewBonusPoints} points per report.`,
      'Testing your own app earns 0 points.',
    ],
  },
  {
    title: '4. Daily quota & penalties',
    items: [
      `Test ${f.dailyQuota} apps of other people a day. When fewer are available, the quota is smaller; without an own app in testing it is 1.`,
      `If you miss the quota you lose: your total points × the rate × the share of the quota you missed. The rate grows with each missed day in a row (${f.penaltyPercents.join('%, ')}%… up to ${f.penaltyMaxPercent}%) and is back to ${f.penaltyPercents[0]}% after a day on which you met the quota. The loss is multiplied by the number of your apps running that day.`,
      'All accounts on one phone count as one person.',
      `The penalty only applies while you have an app in testing, or if you tested something in the last ${f.activeWindowDays} days.`,
      `A day ends at 3 AM Vietnam time and is closed at ${f.dayCloses}. You get reminders at ${f.reminders.join(' and ')}.`,
      `After ${f.inactivePauseHours} hours without a valid report for someone else’s app, all your apps are paused. We remind you ${f.pauseReminderHours} hours before.`,
    ],
  },
  {
    title: '5. Screenshots & the judgement council',
    items: [
      `Every screenshot is compared with those sent for the same app in the last ${f.sameAppImageDays} days and for other apps in the last ${f.otherAppImageDays} days. Aim for ${f.weeklyScreens} different screens per app and week.`,
      `Suspected duplicates go to the judgement council. A case closes at ${f.councilVotesToClose} votes or after ${f.councilHours} hours, and "Duplicate" needs at least ${f.councilMinDupVotes} votes.`,
      `The votes of the top ${f.councilTopVoteN} judges count ${f.councilTopVoteWeight} times. The council board is sorted by cases won − 2 × cases lost.`,
      `Judges on the winning side get +${f.councilWinBonus} points, those on the losing side −${f.councilWrongPenalty}. A tie or too few votes costs every judge ${f.councilTiePenalty} points.`,
      `A report that its owner rejects is a strike for the tester when the council agrees, and one for the owner when it doesn’t. Strikes expire after ${f.councilStrikeDays} days; ${f.councilStrikes} strikes lock the account for ${f.strikeLockHours} hours.`,
      `Others can vouch for you to clear a strike. That takes ${f.vouchPercent}% of your points, at least ${f.vouchMinPoints}; anyone can chip in from ${f.vouchMinGift} points.`,
      `A gold bar halves what is still missing for a vouch. Each of the council’s top ${f.vouchJudges} may raise or lower it by ${f.vouchJudgePercent}% once.`,
      `You can appeal to the Supreme Council within ${f.appealHours} hours. The stake is twice the points you lost, the case closes at ${f.appealVotes} votes, and everything is won or lost at double amounts.`,
      `The council also checks the proof that an app may go to production. That takes up to ${f.productionDays} days and needs ${f.productionVotes} of ${f.productionVotes} votes.`,
    ],
  },
  {
    title: '6. Group mode',
    items: [
      `Without a group you are in the Pool and test ${f.dailyQuota} apps a day. An app is hidden after ${f.blockThreshold} different people reported "can’t download". Apps that already have ${f.fullTesters} testers that day move to the end of the list and pay ${f.fullTestersPercent}%.`,
      `In a group, ${f.groupSize} people test one another’s apps for ${f.groupDays} days. Joining takes a deposit of 1 gold bar, and everyone gets 1 gold bar as a gift at the start (up to ${f.maxGoldGift}).`,
      `Breaking a group costs the deposit and ${f.brokenGroupBars} more gold bars, and your next group takes a deposit of ${f.brokenGroupBars}.`,
      `From ${f.groupEarlyMin} people in the queue on, those waiting can vote to start early.`,
      `Once the group is formed you have ${f.groupInstallHours} hours to install every member’s app.`,
      `Starter groups need no deposit. Whoever sees one through gets +1 gold bar at the end (up to ${f.maxGoldGift}).`,
      `You can also run your own group of ${f.selfRunSize.join('–')} people. It costs ${f.perkReportsPerSlot > 0 ? `${f.selfRunGems} gems + ` : ''}${f.selfRunPoints} points + ${f.selfRunSeatStep}·k points for member number k. If you cancel before it starts, 1/${f.selfRunCancelDays} of the points is lost for each day; after day ${f.selfRunCancelDays} the group ends by itself.`,
      `A group is dissolved when a majority of its members agrees within ${f.groupVoteHours} hours. After ${f.groupDays} days the members rate one another’s apps with 1–5 stars.`,
    ],
  },
  {
    title: '7. Display name & privacy',
    items: [
      `The first change of your name is free; after that it costs ${f.renamePercent}% of your points.`,
      `A name has ${f.nameLength.join('–')} characters, and nobody else may have the same one.`,
      `The names of the weekly top ${f.glowRanks} glow during the next week: rank 1 in full, every further rank 10% less (rank ${f.glowRanks} at 10%, at least one letter).`,
      'Others see your name, your picture and your apps. Only the administrators see your e-mail address.',
    ],
  },
  {
    title: '8. Extra rewards',
    items: [
      `Owners can thank a tester with a gift of 1–${f.maxGift} points, once every ${f.giftCooldownDays} days for the same person.`,
      `Prove that your app finished its closed test: +${f.completionProofPoints} points, once per app.`,
      `Write a detailed review of an app: +${f.reviewRewardPoints} points, once per app.`,
      `Owners can announce a new release at most once every ${releaseCooldownDays(f)} days.`,
      `Update to an announced release and report it within ${f.releaseConfirmDays} days: +${f.releaseConfirmPoints} points, once per version.`,
      `Owners can pay testers a daily bonus. To turn it on, you need ${f.bonusBalanceFactor} × the daily total in points.`,
      `Besides the bonus itself, that costs ${f.appBonusFeeFixed} points + ${f.appBonusFeePercent}% a day.`,
      `An app that is already in production can stay open for testers for ${f.productionDayFee} points a day.`,
    ],
  },
  {
    title: '9. Special missions',
    items: [
      `In a special mission, ${f.missionPeople.join('–')} people do a bigger job for one app: a deep test, a rating, a continuous test or an A/B test.`,
      'An A/B test needs an odd number of people, so that one side wins.',
      `A continuous test runs for ${f.missionStreakDays.join('–')} days in a row.`,
      `The lowest daily reward you can offer is the average of the ${f.missionTopRewards} highest running ones, and at least ${f.missionMinReward} points.`,
      `The fee is ${f.missionFeePercent}% of the reward, plus ${missionDayFees(f)} points for the first, second, third… day.`,
      `To create a mission you must hold ${f.missionMinPointsX} × what it costs.`,
      ...whileGemsCount(f, `A mission takes one slot and one gem. Every ${f.perkReportsPerSlot} reports you send earn you one of each.`),
      `A new mission is published at a random time within ${f.missionPublishHours} hours, or at once for ${f.missionInstantFee} points.`,
      `To join you need a valid report from the last ${f.missionEligibleDays} days. New accounts need ${f.missionNewcomerReports} reports in total.`,
      'Joining takes a deposit as high as the reward. You get it back when your work is accepted.',
      `The owner confirms your submission within ${f.missionReviewHours} hours; after that it counts as accepted.`,
      `If yours is rejected, you can correct it or take it to the council. Whoever loses the dispute loses ${f.councilDisputePenalty} points.`,
      `Judges of a mission dispute get +${f.councilMissionWinBonus} points when they win and −${f.councilMissionWrongPenalty} when they lose; a tie costs them ${f.councilTiePenalty}.`,
      `Paid missions 💵 pay real money to ${f.vndPeople.join('–')} people; an A/B test needs an odd number from ${f.vndAbMinPeople}.`,
      `Their reward goes in steps of ${formatVnd(f.vndRewardStep)}, within the range that the administrator sets.`,
      ...whileGemsCount(f, 'Creating a paid mission costs 1 gem.'),
      `It is free of daily fees for ${f.vndDayFeeFreeDays} days; then each day costs ${formatVnd(f.vndDayFeeStep)} more than the one before.`,
      ...whileGemsCount(f, `The owner may ask testers for a stake of 1–${f.vndMaxStakeGems} gems.`),
      `To be paid, your payout account must have stayed unchanged for ${f.vndAccountStableDays} days.`,
      `The owner then has ${f.vndOwnerPayDays} days to transfer the money.`,
      `Tap "Received" when it has arrived. If you say nothing for ${f.vndConfirmDays} days, it counts as received.`,
    ],
  },
  {
    title: '10. Not allowed',
    items: [
      'More than one account on a device. On an emulator you can only look around.',
      `Old screenshots: a picture taken more than ${f.reportImageMaxAgeHours} hours ago is refused. Leave at least ${f.reportMinIntervalSec} seconds between two reports.`,
      `Reporting "can’t download" for fun, or reopening an app that can’t be downloaded: a hidden app can be reopened once every ${f.reopenCooldownHours} hours.`,
    ],
  },
]
