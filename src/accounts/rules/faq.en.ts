/*
 * Holds the English FAQ as plain data: one question with points to confirm, and a list of ordinary
 * questions with their answers. The first is a constant because its wording contains no figures;
 * the second is a function that receives the `RuleFigures` and writes them into the answers.
 * Nothing is computed or stored here beyond that. The Vietnamese counterpart has the same entries
 * in the same order and the same point keys, so a change of content in one of them belongs in the
 * other as well, or the two languages will tell members different rules.
 */
import type { FaqEntry, FaqPointsQuestion } from './content.ts'
import type { RuleFigures } from './figures.ts'

/**
 * The keys are more than labels: the card uses them to remember which points were confirmed and
 * sends them to the server when it claims the reward. They must differ from one another, since two
 * points with the same key would be confirmed by one tap, and they must equal the Vietnamese ones,
 * so that a point confirmed in one language stays confirmed in the other. Titles and texts can be
 * reworded freely. The card numbers the points by their position, so moving an entry changes the
 * number in front of it but not what has been confirmed.
 */
export const englishPointsQuestion: FaqPointsQuestion = {
  title: 'How do I get my app tested?',
  intro: 'The Apps to test list is prioritized by who has the higher points on the leaderboard. To get more people testing your app:',
  points: [
    {
      key: 'rank',
      text: 'Push your app to the top of the list by climbing the leaderboard: the higher your rank, the earlier your app shows up in everyone’s Apps to test list.',
    },
    {
      key: 'help',
      text: 'Help everyone test their apps: test more than the daily minimum and test ALL everyone’s apps, not just a few familiar ones — you earn points to climb the ranking, avoid the penalty for testing too few apps, and earn everyone’s appreciation and thanks.',
    },
    {
      key: 'heart',
      text: 'Test with care: really install the app, really use the main features, take real screenshots every day. People you help sincerely will remember you and test your app back.',
    },
    {
      key: 'feedback',
      text: 'Give everyone detailed feedback on their apps: bugs you hit, when the bug happens, what is hard to use, ideas to improve. Detailed comments when rating an app earn everyone’s appreciation and thanks, and also earn extra points.',
    },
  ],
}

/**
 * The figures are written in when the function is called, so a list built earlier keeps its old
 * numbers. Units stand in the text: a `reviewHours` of 48 reads "within 48 hours", and a figure in
 * days would mislead there. Some numbers are fixed wording and don't follow the figures, such as 3
 * AM, the deposit of 1 gold bar and the 24 hours in a question whose answer uses
 * `reportImageMaxAgeHours`. The penalty formula in numbers: 1000 points, a rate of 2% and half the
 * quota missed cost 10 points for each running app.
 */
export const englishFaq = (f: RuleFigures): readonly FaqEntry[] => [
  {
    question: 'What do I need to do every day?',
    answer: `Open the Today tab, install and really use the apps in the list, and send a report with fresh screenshots for each: ${f.dailyQuota} apps a day, before 3 AM Vietnam time. If you have apps of your own, review the reports you received as well.`,
  },
  {
    question: 'Why don’t I see any apps in Today?',
    answer: 'Either you have tested them all, or the apps in the list are full or paused right now. New ones arrive all day, so look in again later; your quota shrinks when fewer apps are available. Also check that no filter is on and that you are online.',
  },
  {
    question: 'I tapped the opt-in link but the Play Store says "Item not found"?',
    answer: 'Google needs to know you as a tester first. Join the Google Group with the e-mail address that your Play Store uses, open the opt-in link, choose "Become a tester" and wait a few minutes. If you have several Google accounts, switch the Play Store to the right one. If it still doesn’t work, report "can’t download" in the app’s page.',
  },
  {
    question: 'When are points added? Can they be taken back?',
    answer: `As soon as you send a report. They are taken back if the app’s owner rejects it within ${f.reviewHours} hours, or if the council finds on the same day that a screenshot was a duplicate. You can then test again and send a new report on that day.`,
  },
  {
    question: 'What is a streak?',
    answer: `The number of days in a row on which you sent a valid report for the same app. A longer streak earns more: from ${f.streakPoints.days1To2} points at the start up to ${f.streakPoints.days14To15} on days 14–15. A missed day starts it again; days on which the app is paused don’t count as missed.`,
  },
  {
    question: 'Why did I lose points at 3 AM?',
    answer: `The day before, you tested fewer apps than your quota. The loss is your points × the rate × the share you missed, for each of your running apps. The rate grows from ${f.penaltyPercents[0]}% to at most ${f.penaltyMaxPercent}% with each missed day in a row; one day with the quota met brings it back to ${f.penaltyPercents[0]}%.`,
  },
  {
    question: 'My screenshot was flagged as a "Suspected duplicate"?',
    answer: `It looks very much like a screenshot that was sent before: for the same app in the last ${f.sameAppImageDays} days or for another one in the last ${f.otherAppImageDays}. The judgement council decides within ${f.councilHours} hours. Show a different screen in every report and this won’t happen.`,
  },
  {
    question: 'Why does submitting say "Too fast"?',
    answer: `Two reports must be at least ${f.reportMinIntervalSec} seconds apart, so that every app gets a real look. Wait a moment and send it again; your screenshots and your text are still there.`,
  },
  {
    question: 'My image was rejected as "older than 24 hours"?',
    answer: `The date stored in the picture is more than ${f.reportImageMaxAgeHours} hours old. Take fresh screenshots while you test today. If they are fresh, check that the date and time of your phone are right.`,
  },
  {
    question: 'I signed in with a second account on the same device and got blocked?',
    answer: 'Each device belongs to one account, so the second one can only look around. Sign in with your first account again. If that is impossible, for example because you bought the phone second-hand, write to an administrator.',
  },
  {
    question: 'Can I test my own app?',
    answer: 'You can, but it earns 0 points and doesn’t count toward your quota. Your app needs other people: help them, and they will test yours.',
  },
  {
    question: 'How is a group different from the Pool?',
    answer: `In the Pool you choose from everyone’s apps, ${f.dailyQuota} a day. In a group, ${f.groupSize} people install one another’s apps and test all of them every day for ${f.groupDays} days. That makes your testers certain, but it takes a deposit of 1 gold bar and you shouldn’t miss a day.`,
  },
  {
    question: 'My app was hidden for "can’t download"?',
    answer: `${f.blockThreshold} different people couldn’t download it. Check in the Play Console that the closed test is running, that the Google Group is its tester list and that your countries are included. Then reopen the app; you can do that once every ${f.reopenCooldownHours} hours.`,
  },
  {
    question: 'How can I earn more points?',
    answer: `Keep your streaks, test more than the quota, write detailed reviews (+${f.reviewRewardPoints}), report updates (+${f.releaseConfirmPoints}), review the reports you receive on the same day (+${f.reviewBonusPoints} each) and join special missions. Careful judges in the council earn points too.`,
  },
  {
    question: 'What is a special mission?',
    answer: `A bigger job for one app, with a reward that its owner sets: a deep test, a rating, a continuous test of ${f.missionStreakDays.join('–')} days or an A/B test. You put down a deposit as high as the reward and get it back when your work is accepted.`,
  },
  {
    question: 'I sent a review but the owner says it was not successful?',
    answer: `Read the reason that the owner gave, correct your submission and send it again. If you are sure that you did what was asked, take it to the judgement council: the losing side loses ${f.councilDisputePenalty} points, and if you win you also get the reward.`,
  },
  {
    question: 'What is a paid mission 💵? What is escrow?',
    answer: 'A special mission that pays in Vietnamese dong by bank transfer instead of points. Escrow means that the owner has already deposited the whole reward with the administrator, so you get your money even if the owner doesn’t pay. Without escrow you carry that risk yourself, and we ask you before you join.',
  },
  {
    question: 'My submission was accepted but the owner has not transferred the money?',
    answer: `The owner has ${f.vndOwnerPayDays} days from the moment the payment is due. After that, an administrator pays you from the escrow. If there is no escrow, the owner is blocked from creating paid missions. When the owner says it is paid but nothing arrived, tell us within ${f.vndConfirmDays} days: after that it counts as received.`,
  },
  {
    question: 'Who can see my email?',
    answer: 'Only the administrators. Other members see your name, your picture and your apps.',
  },
  {
    question: 'What if I want to take a few days off?',
    answer: `Pause your apps before you leave: from the next day on, without an app in testing, your quota is only 1 app a day. If you can’t manage that either, you still lose points for the missed days, until your last test is ${f.activeWindowDays} days ago. Your streaks on other people’s apps start again, and in a group you should finish first.`,
  },
  {
    question: 'Why was my app "Paused" automatically?',
    answer: `You sent no valid report for someone else’s app for ${f.inactivePauseHours} hours. Send one, then open your app’s page and tap "Resume accepting testers". We remind you ${f.pauseReminderHours} hours before it happens.`,
  },
  {
    question: 'What is "Apps to remove"? What is the green dot next to an app name?',
    answer: '"Apps to remove" lists apps that were paused because their owner is no longer active. If one of them is still on your phone, you can uninstall it there. A green dot means that the app is in production: everyone can find it on Google Play.',
  },
  {
    question: 'What is the ●○○ / ○●○ / ○○● button next to "Apps to test"?',
    answer: 'It shows which list of the Today tab you are looking at. Tap it for the next one: the apps to test, the apps that pay a bonus, your favorite apps and the apps in production. Swiping sideways does the same.',
  },
]
