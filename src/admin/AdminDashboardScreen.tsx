/*
 * Lays out the administrators' start page: figures and server label on top, then tools, broadcast,
 * jobs and the settlement log. The refresh button and the page's own refresh share one function,
 * refreshAdminDashboard. The figures and the label each read their own source, so one can fail or
 * load while the other shows.
 */
import { clsx } from 'clsx'
import { MdDns } from 'react-icons/md'
import { useScope } from '../backend/scope.ts'
import { useSource } from '../backend/source.ts'
import { Content, Page } from '../ui/controls/Page.tsx'
import { Spinner } from '../ui/controls/Progress.tsx'
import styles from './admin.module.css'
import { AdminErrorText, AdminRefreshButton, AdminSectionTitle } from './adminParts.tsx'
import { adminServerLabelProvider, adminStatsProvider, refreshAdminDashboard } from './adminSources.ts'
import { reviewTools, ruleTools } from './adminTools.ts'
import { AdminJobsCard, BroadcastCard } from './AdminJobTiles.tsx'
import { AdminStatsGrid } from './AdminStatsGrid.tsx'
import { AdminToolsCard } from './AdminToolsCard.tsx'
import { SettlementLog } from './SettlementLog.tsx'

/** How the community does, what waits for an administrator, and what he can set off. */
export function AdminDashboardScreen() {
  const scope = useScope()
  const refresh = () => refreshAdminDashboard(scope)
  return (
    <Page title="Admin panel" actions={<AdminRefreshButton onRefresh={refresh} />} onRefresh={refresh}>
      <Content>
        <Figures />
        <AdminServerLabel />
        <AdminSectionTitle>Xử lý</AdminSectionTitle>
        <AdminToolsCard tools={reviewTools} />
        <AdminSectionTitle>Thông báo</AdminSectionTitle>
        <BroadcastCard />
        <AdminSectionTitle>Cấu hình & nhật ký</AdminSectionTitle>
        <AdminToolsCard tools={ruleTools} />
        <AdminSectionTitle>Công cụ (job chạy tay)</AdminSectionTitle>
        <AdminJobsCard />
        <AdminSectionTitle>Nhật ký chốt ngày</AdminSectionTitle>
        <SettlementLog />
      </Content>
    </Page>
  )
}

function Figures() {
  const { data, error } = useSource(adminStatsProvider)
  // Data is tested before the error, so figures already in hand stay visible even if the source
  // also carries an error. The spinner shows only while there is neither.
  if (data) return <AdminStatsGrid stats={data} />
  return error === undefined ? <Spinner /> : <AdminErrorText error={error} />
}

function AdminServerLabel() {
  const { data, error } = useSource(adminServerLabelProvider)
  // Same order as in Figures: a known label wins, then no error means the answer is still awaited,
  // and an error without a label reads as unknown.
  return (
    <p className={clsx('body-small muted', styles.server)}>
      <MdDns /><span>Máy chủ: {data ?? (error === undefined ? 'đang hỏi…' : 'không rõ')}</span>
    </p>
  )
}
