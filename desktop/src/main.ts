import { fileURLToPath } from 'node:url';
import { messageOf } from '@zarvo/values/message-of';
import { reportCrash, startCrashReports } from './crash-reports';
import { launchTrace } from './launch-trace';
import { startWindow } from './platform/window-start';
import { readSettings } from './settings';

declare const ZARVO_VERSION: string;
declare const ZARVO_COMMIT: string;
declare const ZARVO_USAGE_RECEIVER: string;

launchTrace('process-start', undefined, performance.timeOrigin);
launchTrace('main-start');

const resources = fileURLToPath(new URL('..', import.meta.url));

try {
  const settings = readSettings();
  const { userData, controlUrl } = settings;
  startCrashReports(controlUrl, {
    receiver: ZARVO_USAGE_RECEIVER,
    version: ZARVO_VERSION,
    commit: ZARVO_COMMIT,
  });
  const start = await startWindow({ userData, resources, title: 'Zarvo', width: 1280, height: 850 });
  // Not before: even a line to the terminal would hold up the window.
  console.log(`zarvo desktop ${ZARVO_VERSION} commit ${ZARVO_COMMIT}`);
  if (start) {
    launchTrace('ready');
    // The rest of the program is read while the browser starts.
    const [{ startApplication }, { browserPlatform }] = await Promise.all([
      import('./application'),
      import('./platform/browser-platform'),
    ]);
    await startApplication(start, browserPlatform({ userData, resources }), settings);
  }
} catch (error) {
  const sentence = messageOf(error);
  const { showFatalBox } = await import('./platform/fatal-box');
  await Promise.all([showFatalBox('Zarvo could not start', sentence), reportCrash(error)]);
  process.exit(1);
}
