/*
 * Frames the example sections in one complete page: app bar actions, tabs, floating button,
 * navigation bar and pull to refresh. The selected tab's key is kept in state and looked up in the
 * sections table, and the element found there becomes the page content. The table also produces
 * the tabs, so one new entry adds both a tab and its content. The navigation bar has a separate
 * state that does not affect the content.
 */
import { useState, type ReactNode } from 'react'
import { MdAdd, MdApps, MdBarChart, MdHome, MdNotificationsNone, MdOutlineHome, MdPersonOutline } from 'react-icons/md'
import { Fab } from '../controls/Fab.tsx'
import { IconButton } from '../controls/IconButton.tsx'
import { Menu } from '../controls/Menu.tsx'
import { NavigationBar } from '../controls/NavigationBar.tsx'
import { Content, Page } from '../controls/Page.tsx'
import { Tabs } from '../controls/Tabs.tsx'
import { EffectsGallery } from '../effects/Gallery.tsx'
import { ActionsSection } from './ActionsSection.tsx'
import { CrowdSection } from './CrowdSection.tsx'
import { DialogsSection } from './DialogsSection.tsx'
import { InputSection } from './InputSection.tsx'
import { LongListSection } from './LongListSection.tsx'
import { PagesSection } from './PagesSection.tsx'
import { PicturesSection } from './PicturesSection.tsx'
import { RowsSection } from './RowsSection.tsx'
import { StatusSection } from './StatusSection.tsx'

/**
 * The key of an entry is the tab's value, the lookup key and what the start prop has to match.
 * Tabs follow the order written here. The elements are created once, when the module loads, but a
 * section mounts only while its tab is selected, so leaving a tab discards the state held inside
 * that section.
 */
const sections: Record<string, { label: string; content: ReactNode }> = {
  actions: { label: 'Actions', content: <ActionsSection /> },
  rows: { label: 'Rows', content: <RowsSection /> },
  input: { label: 'Input', content: <InputSection /> },
  dialogs: { label: 'Dialogs', content: <DialogsSection /> },
  pictures: { label: 'Pictures', content: <PicturesSection /> },
  pages: { label: 'Pages', content: <PagesSection /> },
  effects: { label: 'Effects', content: <EffectsGallery /> },
  crowd: { label: 'Crowd', content: <CrowdSection /> },
  list: { label: 'Long list', content: <LongListSection /> },
  status: { label: 'Status', content: <StatusSection /> },
}

/** Every control in its states, for the people who build screens. */
export function GalleryScreen({ start }: { start: string }) {
  // The start prop is read on the first render only; a later change of it would not move the tab.
  // The value may come from outside the table: "input" opens Input, while an unknown key finds no
  // entry and leaves the content empty, which is why the lookup uses optional chaining.
  const [section, setSection] = useState(start)
  // Just moves the highlight in the navigation bar; no page is opened.
  const [place, setPlace] = useState('home')
  // Stands for a reload that takes one second. It fetches nothing and never rejects, so the
  // refresh always ends in success.
  const refresh = () => new Promise((resolve) => { setTimeout(resolve, 1000) })
  return (
    <Page
      title="Controls"
      actions={(
        <>
          <IconButton icon={<MdNotificationsNone />} label="Notifications" badge={12} />
          <Menu
            label="More"
            items={[
              { label: 'Share', onClick: () => undefined },
              { label: 'Compact rows', checked: true, onClick: () => undefined },
              { label: 'Delete', danger: true, onClick: () => undefined },
            ]}
          />
        </>
      )}
      header={(
        <Tabs
          label="Sections" scrollable value={section} onChange={setSection}
          options={Object.entries(sections).map(([value, { label }]) => ({ value, label, badge: value === 'rows' ? 3 : 0 }))}
        />
      )}
      floating={<Fab icon={<MdAdd />} label="Add an app" onClick={() => undefined} />}
      bottom={(
        <NavigationBar
          label="Places" value={place} onChange={setPlace}
          items={[
            { value: 'home', label: 'Today', icon: <MdOutlineHome />, selectedIcon: <MdHome />, badge: 3 },
            { value: 'apps', label: 'My apps', icon: <MdApps /> },
            { value: 'ranking', label: 'Ranking', icon: <MdBarChart />, badge: true },
            { value: 'account', label: 'Account', icon: <MdPersonOutline />, badge: '1', badgeColor: 'var(--primary)' },
          ]}
        />
      )}
      onRefresh={refresh}
    >
      <Content gap={8}>{sections[section]?.content}</Content>
    </Page>
  )
}
