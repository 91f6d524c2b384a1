import { useScope } from '../backend/scope.ts'
import { useSource } from '../backend/source.ts'
import { userProfileProvider } from '../backend/userProfile.ts'
import { useText } from '../ui/strings.ts'
import { supremeCasesForMeProvider } from './supremeSources.ts'

/** Up to four actions stand beside it: in a narrow bar it is small enough for two lines. */
export function CouncilAppBarTitle({ room }: { room?: number }) {
  const t = useText()
  return (
    <div style={{ containerType: 'inline-size', marginRight: room }}>
      <h1 className="title-medium two-lines" style={{ fontSize: 'min(1rem, 22px, 14cqi)' }}>
        {t('Hội đồng Người Phán Xử', 'Judgement council')}
      </h1>
    </div>
  )
}

/** The same in the same place, for a page with one action: it leaves room for the board's others. */
export function CouncilCaseAppBarTitle() {
  const isAdmin = useSource(userProfileProvider).data?.isAdmin === true
  const hasAppeals = (useScope().peek(supremeCasesForMeProvider)?.length ?? 0) > 0
  return <CouncilAppBarTitle room={48 * (1 + Number(isAdmin) + Number(hasAppeals))} />
}
