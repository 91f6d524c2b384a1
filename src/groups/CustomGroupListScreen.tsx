/*
 * Lists self-run groups that can be searched and joined, and offers to create one. What is typed
 * turns into a search term after a pause or at once on submit, and that term selects the source
 * behind the list. The user's own group status loads separately and decides whether the join and
 * create actions are open, so the list can appear before it. Joining is started from the cards but
 * runs in a hook held by the page.
 */
import { useEffect, useState } from 'react'
import { MdAdd, MdInfoOutline } from 'react-icons/md'
import { refreshSections } from '../backend/refresh.ts'
import { useScope } from '../backend/scope.ts'
import { useSource } from '../backend/source.ts'
import { AsyncView } from '../ui/controls/AsyncView.tsx'
import { useDialogs } from '../ui/controls/dialogs.tsx'
import { Fab } from '../ui/controls/Fab.tsx'
import { IconButton } from '../ui/controls/IconButton.tsx'
import { LazyRows } from '../ui/controls/LazyRows.tsx'
import { Content, Page } from '../ui/controls/Page.tsx'
import { SearchField } from '../ui/controls/SearchField.tsx'
import { SkeletonList } from '../ui/controls/Skeleton.tsx'
import { useNavigation } from '../ui/navigation.ts'
import { useText } from '../ui/strings.ts'
import styles from './CustomGroupListScreen.module.css'
import { AlreadyInGroupChip } from './GroupParts.tsx'
import { isFull, isInAnyGroup } from './groupRules.ts'
import { showGroupRulesDialog } from './GroupRulesDialog.tsx'
import { customGroupsProvider, myGroupStatusProvider } from './groupSources.ts'
import { SelfRunGroupListCard } from './SelfRunGroupListCard.tsx'
import { useJoinSelfRunGroup } from './useJoinSelfRunGroup.tsx'

/**
 * Milliseconds without a keystroke before the typed text becomes the search.
 */
const typingPause = 400

/** Self-run groups that look for members. */
export function CustomGroupListScreen() {
  const t = useText()
  const scope = useScope()
  const dialogs = useDialogs()
  const { push } = useNavigation()
  const { data: overview } = useSource(myGroupStatusProvider)
  // The page's, since a card may leave the list while its dialogs are open: whoever says yes then is told why it is too late.
  const joinSelfRunGroup = useJoinSelfRunGroup()
  // Two states on purpose: this one follows each key so that the field stays responsive, while the
  // search below changes less often and drives the loading.
  const [typed, setTyped] = useState('')
  const [search, setSearch] = useState('')
  // Every change cancels the timer of the one before. Typing "a" at 0 ms and "ab" at 100 ms
  // searches once, for "ab", at 500 ms. Submitting skips the wait; the timer still pending then
  // sets the same term again, which changes nothing. Leaving the page clears the timer too.
  useEffect(() => {
    const timer = setTimeout(() => setSearch(typed.trim()), typingPause)
    return () => clearTimeout(timer)
  }, [typed])
  // Follows the trimmed term, so adding a space at the end does not ask for another list. An empty
  // term gives the unfiltered list, and the message for an empty result depends on the same value.
  const groups = useSource(customGroupsProvider(search))
  // False also while the status is still loading. The create button and canJoin therefore test for
  // the overview themselves, or they would open before it is known whether the user has a group.
  const isSeated = overview !== undefined && isInAnyGroup(overview)
  // Refreshes the whole group section, so the user's status is renewed along with the list.
  async function reload() {
    refreshSections(scope, ['group'])
    // Waiting here lets the pull gesture last until the current search has loaded. The failure is
    // swallowed so that the gesture still ends normally.
    await scope.fetch(customGroupsProvider(search)).catch(() => undefined)
  }
  return (
    <Page
      title={t('Nhóm tự lập', 'Self-run groups')}
      actions={overview && (
        <IconButton
          icon={<MdInfoOutline />} label={t('Nhóm hoạt động ra sao?', 'How do groups work?')}
          onClick={() => void showGroupRulesDialog(dialogs, overview, 'custom')}
        />
      )}
      onRefresh={reload}
      floating={overview?.customEnabled && !isSeated
        ? <Fab extended icon={<MdAdd />} label={t('Tạo nhóm', 'Create group')} onClick={() => void push('/groups/custom/new')} />
        : undefined}
    >
      <Content>
        <SearchField
          value={typed} onChange={setTyped} hint={t('Tìm #mã hoặc tên', 'Search #id or name')} onSubmit={() => setSearch(typed.trim())}
        />
        {isSeated && <p className={styles.seated}><AlreadyInGroupChip /></p>}
        <div className={styles.list}>
          <AsyncView
            value={groups} loading={<SkeletonList count={3} leadingSize={48} padding={0} />}
            empty={(
              <p className={styles.empty}>
                {search === ''
                  ? t('Chưa có nhóm nào đang tìm người. Tạo nhóm của bạn nha!', 'No group is looking for members yet. Create yours!')
                  : t('Không thấy nhóm nào khớp', 'No matching group')}
              </p>
            )}
          >
            {(list) => (
              <LazyRows items={list} rowHeight={190}>
                {(group) => (
                  <SelfRunGroupListCard
                    key={group.id} group={group} overview={overview} canJoin={overview !== undefined && !isSeated && !isFull(group)}
                    onJoin={() => { if (overview) void joinSelfRunGroup(group, overview) }}
                  />
                )}
              </LazyRows>
            )}
          </AsyncView>
        </div>
      </Content>
    </Page>
  )
}
