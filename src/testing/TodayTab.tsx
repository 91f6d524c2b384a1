/** Today's apps to test. */
export function TodayTab() {
  return null
}
