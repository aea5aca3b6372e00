import { fileURLToPath } from 'node:url';
import { playwright } from '@vitest/browser-playwright';
import { defineConfig } from 'vitest/config';
import { findBrowser } from './desktop/src/platform/find-browser.mjs';

const root = fileURLToPath(new URL('.', import.meta.url));
const alias = { '~': `${root}pages` };
/** On a busy computer an answer may take a while; one that comes is not waited for any longer. */
const PATIENCE_MS = 30_000;
const patient = { poll: { timeout: PATIENCE_MS } };
/** For a test as a whole. Each of its waits has its own end; on a busy computer many of them take their time. */
const MOST_MS = 180_000;

// Pure code and processes run in Node.js; whatever depends on layout, focus or real keys runs in Chromium.
export default defineConfig({
  test: {
    // Lists that give way to what grows around them bring this message, and nothing is wrong.
    onConsoleLog: log => !log.includes('ResizeObserver loop'),
    projects: [
      {
        resolve: { alias },
        test: {
          name: 'node',
          expect: patient,
          environment: 'node',
          include: ['{packages,desktop,engine,control,reader,pages,scripts}/**/*.test.{ts,tsx}'],
          exclude: ['**/node_modules/**', '**/dist/**', '**/*.browser.test.*'],
          globalSetup: ['scripts/test-setup.ts'],
          setupFiles: ['pages/testing/failing-copies.ts'],
          testTimeout: MOST_MS,
        },
      },
      {
        resolve: { alias },
        optimizeDeps: {
          // Libraries found only while a test runs would bring a second React with them.
          include: [
            'react',
            'react-dom',
            'react-dom/client',
            'react/jsx-runtime',
            'react/jsx-dev-runtime',
            '@base-ui/react/dialog',
            '@base-ui/react/alert-dialog',
            '@base-ui/react/menu',
            '@base-ui/react/popover',
            '@base-ui/react/toast',
            '@hyzyla/pdfium',
            '@tanstack/react-query',
            '@tanstack/react-router',
            '@tanstack/react-virtual',
            'axe-core',
            'react-day-picker',
            'zod/mini',
            'zxing-wasm/reader',
          ],
        },
        test: {
          name: 'browser',
          testTimeout: MOST_MS,
          expect: patient,
          include: ['pages/**/*.browser.test.{ts,tsx}'],
          setupFiles: ['pages/testing/typing-pace.ts', 'pages/testing/failing-copies.ts'],
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            provider: playwright({
              // For clicks, and for what `expect.element` waits for: without it a missing element takes the whole test.
              actionTimeout: PATIENCE_MS,
              launchOptions: {
                executablePath: findBrowser() ?? '',
                args: ['--disable-background-networking', '--disable-component-update', '--disable-sync'],
              },
            }),
            instances: [{ browser: 'chromium', viewport: { width: 1280, height: 800 } }],
          },
        },
      },
      {
        resolve: { alias },
        test: {
          name: 'road',
          expect: patient,
          environment: 'node',
          include: ['tests/**/*.test.ts'],
          globalSetup: ['scripts/test-setup.ts'],
          // Each file keeps several processes and browsers busy: with all at once none would get on.
          maxWorkers: '50%',
          sequence: { groupOrder: 1 },
          testTimeout: 300_000,
          hookTimeout: 60_000,
        },
      },
    ],
  },
});
