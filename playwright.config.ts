import { defineConfig } from '@playwright/test'

export default defineConfig({
  testDir: 'e2e',
  fullyParallel: true,
  workers: 4,
  // A shared machine may stall for a moment; what fails twice is a fault.
  retries: process.env.CI ? 1 : 0,
  // The longest ones take two people through a day; a busy machine slows them further.
  timeout: 120_000,
  expect: { timeout: 10_000 },
  reporter: [['list']],
  use: {
    viewport: { width: 412, height: 915 },
    isMobile: true,
    hasTouch: true,
    locale: 'en-US',
    // Pages that move all the time would take the processor from one another.
    contextOptions: { reducedMotion: 'reduce' },
    launchOptions: { executablePath: process.env.CHROMIUM_PATH },
    trace: 'on-first-retry',
    screenshot: 'only-on-failure',
  },
})
