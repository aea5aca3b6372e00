import { fileURLToPath } from 'node:url';
import { startApplication } from './application';
import { launchTrace } from './launch-trace';
import { browserPlatform } from './platform/browser-platform';
import type { Platform } from './platform/platform';
import { readSettings } from './settings';

declare const ZARVO_VERSION: string;
declare const ZARVO_COMMIT: string;

launchTrace('process-start', undefined, performance.timeOrigin);
launchTrace('main-start');

let platform: Platform | null = null;

try {
  const settings = readSettings();
  console.log(`zarvo desktop ${ZARVO_VERSION} commit ${ZARVO_COMMIT}`);
  const resources = fileURLToPath(new URL('..', import.meta.url));
  platform = browserPlatform({ userData: settings.userData, resources });
  await startApplication(platform, settings);
} catch (error) {
  const sentence = error instanceof Error ? error.message : String(error);
  if (platform) await platform.fatalBox('Zarvo could not start', sentence);
  else console.error(sentence);
  process.exit(1);
}
