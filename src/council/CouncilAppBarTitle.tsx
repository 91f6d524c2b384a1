import { useText } from '../ui/strings.ts'

/** Smaller than other titles: up to four actions stand beside it. */
export function CouncilAppBarTitle() {
  const t = useText()
  return <h1 className="title-medium two-lines">{t('Hội đồng Người Phán Xử', 'Judgement council')}</h1>
}
