/*
 * Holds the community's addresses along with the logo, name and Vietnamese and English label for
 * each group.
 */
import facebookLogo from '../../assets/images/facebook_logo.svg'
import telegramLogo from '../../assets/images/telegram_logo.svg'
import whatsappLogo from '../../assets/images/whatsapp_logo.svg'
import zaloLogo from '../../assets/images/zalo_logo.svg'

/**
 * Vite fills these values in during the build, so changing one takes a new build. The fallbacks
 * below apply only to a variable that isn't set.
 */
const env = import.meta.env as Record<string, string | undefined>

/** Where the community meets. Each address can be given when the application is built. */
export const websiteUrl = env.VITE_WEBSITE_URL ?? 'https://quorvel.example/'
export const facebookGroup = {
  logo: facebookLogo, name: 'Facebook', vi: 'Nhóm Facebook', en: 'Facebook group',
  address: env.VITE_FACEBOOK_URL ?? 'https://www.facebook.com/groups/quorvel.testers',
}

/**
 * Keyed by service, so code can pick one group by name or go through all of them.
 */
export const chatGroups = {
  whatsapp: {
    logo: whatsappLogo, name: 'WhatsApp', vi: 'Nhóm WhatsApp', en: 'WhatsApp group',
    address: env.VITE_WHATSAPP_URL ?? 'https://chat.whatsapp.com/quorvel-testers',
  },
  telegram: {
    logo: telegramLogo, name: 'Telegram', vi: 'Nhóm Telegram', en: 'Telegram group',
    address: env.VITE_TELEGRAM_URL ?? 'https://t.me/quorvel_testers',
  },
  zalo: { logo: zaloLogo, name: 'Zalo', vi: 'Nhóm Zalo', en: 'Zalo group', address: env.VITE_ZALO_URL ?? 'https://zalo.me/g/quorvel-testers' },
}
