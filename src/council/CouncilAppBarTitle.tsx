import { useText } from '../ui/strings.ts'

/** Up to four actions stand beside it: in a narrow bar it is small enough for two lines. */
export function CouncilAppBarTitle() {
  const t = useText()
  return (
    <div style={{ containerType: 'inline-size' }}>
      <h1 className="title-medium two-lines" style={{ fontSize: 'min(1rem, 22px, 14cqi)' }}>
        {t('Hội đồng Người Phán Xử', 'Judgement council')}
      </h1>
    </div>
  )
}
