import { phone } from '#phone'
import { source } from './source.ts'

/** Which version of the application this is. */
export const packageInfoProvider = source({ name: 'package_info', lifetime: 'scope', fetch: () => phone.packageInfo() })
