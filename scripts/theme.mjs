// Writes src/ui/theme/tokens.css: the colours of every theme as custom properties. Run it after a change here.
import { writeFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { tsImport } from 'tsx/esm/api'

const { Hct, MaterialDynamicColors, SchemeTonalSpot, argbFromHex, hexFromArgb } =
  await tsImport('@material/material-color-utilities', import.meta.url)

const everydaySeed = '#1E88E5'

const roles = [
  'primary', 'onPrimary', 'primaryContainer', 'onPrimaryContainer',
  'secondary', 'onSecondary', 'secondaryContainer', 'onSecondaryContainer',
  'tertiary', 'onTertiary', 'tertiaryContainer', 'onTertiaryContainer',
  'error', 'onError', 'errorContainer', 'onErrorContainer',
  'surface', 'surfaceDim', 'surfaceBright', 'onSurface', 'onSurfaceVariant',
  'surfaceContainerLowest', 'surfaceContainerLow', 'surfaceContainer', 'surfaceContainerHigh', 'surfaceContainerHighest',
  'outline', 'outlineVariant', 'inverseSurface', 'inverseOnSurface', 'inversePrimary', 'scrim', 'shadow',
]

function seededScheme(brightness, seed = everydaySeed) {
  const scheme = new SchemeTonalSpot(Hct.fromInt(argbFromHex(seed)), brightness === 'dark', 0)
  return Object.fromEntries(roles.map((role) => [role, hexFromArgb(MaterialDynamicColors[role].getArgb(scheme))]))
}

function buildAppTheme(brightness, options = {}) {
  const scheme = options.scheme ?? seededScheme(brightness)
  const dark = brightness === 'dark'
  return {
    ...scheme,
    page: dark ? scheme.surface : options.page ?? scheme.surfaceContainerLow,
    appBar: options.page ?? (dark ? scheme.surface : scheme.surfaceContainerLow),
    card: dark ? scheme.surfaceContainerLow : scheme.surfaceContainerLowest,
    dialog: dark ? scheme.surfaceContainerHigh : scheme.surfaceContainerLowest,
    cardBorder: `color-mix(in srgb, ${scheme.outlineVariant} 60%, transparent)`,
    inputFill: options.inputFill ?? 'transparent',
    inputBorder: options.inputBorder ?? scheme.outline,
    buttonFilled: scheme.primary,
    onButtonFilled: scheme.onPrimary,
    buttonDisabled: `color-mix(in srgb, ${scheme.onSurface} 12%, transparent)`,
    onButtonDisabled: `color-mix(in srgb, ${scheme.onSurface} 38%, transparent)`,
    buttonWeight: 500,
    success: dark ? '#a5d6a7' : '#2e7d32',
    successContainer: dark ? 'rgb(27 94 32 / 60%)' : '#e8f5e9',
    gold: dark ? '#ffd54f' : '#ffa000',
    goldText: dark ? '#ffd54f' : '#a85a00',
    primaryText: scheme.primary,
    ...options.button,
    ...options.parts,
  }
}

const vouching = buildAppTheme('dark', {
  scheme: {
    ...seededScheme('dark'),
    primary: '#ffd27a', onPrimary: '#2a1a00', error: '#ff5a5a',
    surface: '#121826', surfaceContainerLow: '#121826', surfaceContainer: '#1a2232',
    surfaceContainerHigh: '#1a2232', surfaceContainerHighest: '#222b3d',
    outlineVariant: 'rgb(255 255 255 / 12%)', tertiary: '#ffd27a',
  },
  parts: { page: '#05070b', appBar: '#0f1422', onAppBar: '#ffffff', dialog: '#161d2d' },
})

const goldButton = { onButtonFilled: '#2b241a', buttonFilled: '#f2d488', buttonWeight: 600 }

const escrowLight = buildAppTheme('light', {
  scheme: {
    ...seededScheme('light', '#FFC107'),
    primary: '#96741f', onPrimary: '#ffffff', primaryContainer: '#f5ecd6', onPrimaryContainer: '#3b2d0c',
    secondary: '#7a6a4c', secondaryContainer: '#f3e9cf', onSurface: '#2b241a', onSurfaceVariant: '#6e6555',
    surface: '#fcfbf8', surfaceContainerLow: '#f9f6ef', surfaceContainer: '#f6f2e8', surfaceContainerHigh: '#f3eee2',
    outline: '#cfc3a6', outlineVariant: '#e7dec9',
  },
  page: '#faf8f3', inputFill: '#ffffff', inputBorder: '#ddd2b8',
  button: { ...goldButton, buttonDisabled: '#ece6da', onButtonDisabled: '#a39985' },
  // As text its gold needs a darker tone.
  parts: { primaryText: '#856515' },
})

const escrowDark = buildAppTheme('dark', {
  scheme: { ...seededScheme('dark', '#FFC107'), primary: '#f2d488', onPrimary: '#2b241a' },
  button: { ...goldButton, buttonDisabled: '#3a3428', onButtonDisabled: '#8e8572' },
})

const donation = buildAppTheme('dark', {
  scheme: {
    ...seededScheme('dark', '#1565C0'),
    primary: '#22d3a6', onPrimary: '#032a20', secondary: '#4fc3f7', secondaryContainer: '#12425a',
    onSurface: '#ffffff', onSecondaryContainer: '#ffffff', surface: '#061a26', onSurfaceVariant: '#a9c7d6',
    surfaceContainerLow: '#0b2a3a', surfaceContainer: '#0b2a3a', surfaceContainerHigh: '#0b2a3a',
    outline: '#2e8c7c', outlineVariant: '#1d4a5e',
  },
  parts: { page: 'transparent', appBar: 'transparent' },
})

const propertyName = (role) => `--${role.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`)}`

function rule(selector, brightness, theme) {
  const lines = Object.entries(theme).map(([role, value]) => `  ${propertyName(role)}: ${value};`)
  return `${selector} {\n  color-scheme: ${brightness};\n${lines.join('\n')}\n}\n`
}

const css = [
  '/* Made by scripts/theme.mjs: change the colours there. */',
  rule(":root,\n[data-theme='light']", 'light', buildAppTheme('light')),
  rule("[data-theme='dark']", 'dark', buildAppTheme('dark')),
  rule("[data-palette='vouching']", 'dark', vouching),
  rule("[data-palette='escrow']", 'light', escrowLight),
  rule("[data-theme='dark'] [data-palette='escrow']", 'dark', escrowDark),
  rule("[data-palette='donation']", 'dark', donation),
].join('\n')

writeFileSync(fileURLToPath(new URL('../src/ui/theme/tokens.css', import.meta.url)), css)
