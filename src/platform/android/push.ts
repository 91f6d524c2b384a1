/*
 * Carries push messaging over the host: requests go out as calls, some with a `value` to unwrap,
 * while tokens, messages and taps arrive as host events.
 */
import type { PushMessaging } from '../phone.ts'
import { host, hostEvent } from './host.ts'

export const push: PushMessaging = {
  requestPermission: () => host.requestPushPermission(),
  token: async () => (await host.pushToken()).value,
  onToken: hostEvent('pushToken'),
  onMessage: hostEvent('pushMessage'),
  onOpened: hostEvent('pushOpened'),
  launchMessage: async () => (await host.launchMessage()).value,

  createChannel: (channel) => host.createChannel(channel),
  deleteChannel: (id) => host.deleteChannel({ id }),
  show: (notification) => host.showNotification(notification),
  onTap: hostEvent('notificationTap'),
}
