/*
 * Shows the rules and the FAQ as two tabs under one search field, with the acceptance card at the
 * foot. The search text is trimmed once and handed to both lists, which filter their own entries
 * and show an empty state if nothing matches. The texts are built from figures in the settings
 * source, in the language in use.
 */
import { useEffect, useRef, useState } from 'react'
import { MdHelpOutline, MdSearchOff } from 'react-icons/md'
import { useSource } from '../backend/source.ts'
import { EmptyStateView } from '../ui/controls/EmptyStateView.tsx'
import { ExpandableCard } from '../ui/controls/ExpandableCard.tsx'
import { Content, Page } from '../ui/controls/Page.tsx'
import { SearchField } from '../ui/controls/SearchField.tsx'
import { Tabs } from '../ui/controls/Tabs.tsx'
import { useText } from '../ui/strings.ts'
import type { FaqEntry, FaqPointsQuestion, RuleSection } from './rules/content.ts'
import { englishFaq, englishPointsQuestion } from './rules/faq.en.ts'
import { vietnameseFaq, vietnamesePointsQuestion } from './rules/faq.vi.ts'
import { FaqAppTestedCard } from './rules/FaqAppTestedCard.tsx'
import { ruleFigures, ruleSettingsProvider } from './rules/figures.ts'
import { englishRules } from './rules/rules.en.ts'
import styles from './rules/rules.module.css'
import { vietnameseRules } from './rules/rules.vi.ts'
import { matchesPointsQuestion, searchFaq, searchRules } from './rules/search.ts'
import { RulesAcceptanceCard } from './RulesAcceptanceCard.tsx'

export type RulesTab = 'rules' | 'faq'

export function RulesScreen({ initialTab }: { initialTab: RulesTab }) {
  const t = useText()
  // initialTab only sets the start; a later change of the prop does not move the user to another
  // tab.
  const [tab, setTab] = useState(initialTab)
  const [search, setSearch] = useState('')
  const query = search.trim()
  // The rules and the FAQ entries are functions of these figures, so both lists follow when the
  // settings data changes.
  const figures = ruleFigures(useSource(ruleSettingsProvider).data)
  const scroller = useRef<HTMLDivElement>(null)
  // Goes back to the top when the visible content changes. It depends on the trimmed query, so
  // typing a space after a word does not make the page jump.
  useEffect(() => { scroller.current?.scrollTo(0, 0) }, [tab, query])

  return (
    <Page
      title={t('Luật chơi', 'Rules')}
      scrollerRef={scroller}
      header={(
        <>
          <Tabs
            value={tab} onChange={setTab}
            options={[{ value: 'rules', label: t('Luật', 'Rules') }, { value: 'faq', label: t('Hỏi đáp', 'FAQ') }]}
          />
          <div className={styles.search}>
            <SearchField value={search} onChange={setSearch} hint={t('Tìm trong luật / hỏi đáp…', 'Search rules / FAQ…')} />
          </div>
        </>
      )}
      bottom={(
        <>
          <p className={styles.version}>{t('Phiên bản luật: 2026-10-27', 'Rules version: 2026-10-27')}</p>
          <RulesAcceptanceCard />
        </>
      )}
    >
      {/* Both lists stay, so that a card is still open when its tab is shown again. */}
      <div hidden={tab !== 'rules'}>
        <RulesList sections={t(vietnameseRules, englishRules)(figures)} query={query} />
      </div>
      <div hidden={tab !== 'faq'}>
        <FaqList
          pointsQuestion={t(vietnamesePointsQuestion, englishPointsQuestion)}
          entries={t(vietnameseFaq, englishFaq)(figures)} query={query}
        />
      </div>
    </Page>
  )
}

/** Cards start open while something is searched for, and start anew when that changes. */
const keyOf = (title: string, query: string) => `${query === '' ? 'all' : 'found'}-${title}`

/**
 * Without a query only the first card starts open; with one, each found card does. The key makes
 * this take effect: "1. Purpose" goes from "all-1. Purpose" to "found-1. Purpose", so React mounts
 * a new card that reads defaultOpen again. Going from "em" to "emu" keeps the "found" key, and a
 * card the user closed stays closed.
 */
function RulesList({ sections, query }: { sections: readonly RuleSection[]; query: string }) {
  // The first open card is the first of the found ones, so the index counts after filtering.
  const found = searchRules(sections, query)
  if (found.length === 0) return <NothingFound />
  return (
    <Content>
      {found.map(({ title, items }, index) => (
        <ExpandableCard key={keyOf(title, query)} title={title} defaultOpen={query !== '' || index === 0}>
          <ul className={styles.items}>{items.map((item) => <li key={item}>{item}</li>)}</ul>
        </ExpandableCard>
      ))}
    </Content>
  )
}

interface FaqListProps {
  pointsQuestion: FaqPointsQuestion
  entries: readonly FaqEntry[]
  query: string
}

/**
 * Unlike in the rules, no entry starts open without a query. The points question is matched apart
 * from the entries because it has its own card with confirmable points.
 */
function FaqList({ pointsQuestion, entries, query }: FaqListProps) {
  const found = searchFaq(entries, query)
  const showsPoints = matchesPointsQuestion(pointsQuestion, query)
  // The empty state needs both searches to fail; a query that matches only the points question
  // still shows that card.
  if (found.length === 0 && !showsPoints) return <NothingFound />
  return (
    <Content>
      {showsPoints && (
        <FaqAppTestedCard key={keyOf('points', query)} question={pointsQuestion} searching={query !== ''} />
      )}
      {found.map(({ question, answer }) => (
        <ExpandableCard key={keyOf(question, query)} icon={<MdHelpOutline />} title={question} defaultOpen={query !== ''}>
          <p>{answer}</p>
        </ExpandableCard>
      ))}
    </Content>
  )
}

/**
 * Each list has its own copy, but only the one in the visible tab is seen.
 */
function NothingFound() {
  const t = useText()
  return <EmptyStateView icon={<MdSearchOff />} title={t('Không có mục nào khớp.', 'No matching items.')} scrollable />
}
