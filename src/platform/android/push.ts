import type { PushMessaging } from '../phone.ts'
import { host, hostEvent } from './host.ts'

const onToken = hostEvent('pushToken')
const onMessage = hostEvent('pushMessage')
const onOpened = hostEvent('pushOpened')
const onTap = hostEvent('notificationTap')

export const push: PushMessaging = {
  requestPermission: () => host().requestPushPermission(),
  token: async () => (await host().pushToken()).value,
  onToken: (listener) => onToken(({ value }) => listener(value)),
  onMessage: (listener) => onMessage(({ value }) => listener(value)),
  onOpened: (listener) => onOpened(({ value }) => listener(value)),
  launchMessage: async () => (await host().launchMessage()).value,

  createChannel: (channel) => host().createChannel(channel),
  deleteChannel: (id) => host().deleteChannel({ id }),
  show: (notification) => host().showNotification(notification),
  onTap: (listener) => onTap(({ value }) => listener(value)),
}
