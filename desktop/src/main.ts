import { fileURLToPath } from 'node:url';
import { messageOf } from '@zarvo/values/message-of';
import { reportCrash, startCrashReports } from './crash-reports';
import { launchTrace } from './launch-trace';
import { startWindow, type WindowStart } from './platform/window-start';
import { readSettings } from './settings';

declare const ZARVO_VERSION: string;
declare const ZARVO_COMMIT: string;
declare const ZARVO_USAGE_RECEIVER: string;

/**
 * The exit code when Zarvo has shown itself why it couldn't start. `Start Zarvo` shows a message of its own for every
 * other failure of the first moments.
 */
const TOLD = 2;

launchTrace('process-start', undefined, performance.timeOrigin);
launchTrace('main-start');

const resources = fileURLToPath(new URL('..', import.meta.url));
let start: WindowStart | null = null;

try {
  const settings = readSettings();
  const { userData, controlUrl } = settings;
  startCrashReports(controlUrl, {
    receiver: ZARVO_USAGE_RECEIVER,
    version: ZARVO_VERSION,
    commit: ZARVO_COMMIT,
  });
  start = await startWindow({ userData, resources, title: 'Zarvo', width: 1280, height: 850 });
  // The version is told only now: even a line to the terminal would hold up the window.
  console.log(`zarvo desktop ${ZARVO_VERSION}${ZARVO_COMMIT && ` commit ${ZARVO_COMMIT}`}`);
  if (start) {
    launchTrace('ready');
    // The rest of the program is read while the browser starts.
    const [{ startApplication }, { browserPlatform }] = await Promise.all([
      import('./application'),
      import('./platform/browser-platform'),
    ]);
    await startApplication(start, browserPlatform({ userData, resources }), settings);
  } else {
    console.log('Zarvo is open already: its window comes to the front.');
  }
} catch (error) {
  // The lock goes before the message, which may stay open for long: whoever starts Zarvo meanwhile gets a window, or a
  // message of his own.
  start?.release();
  const sentence = messageOf(error);
  const { showFatalBox } = await import('./platform/fatal-box');
  const [isShown] = await Promise.all([showFatalBox('Zarvo could not start', sentence), reportCrash(error)]);
  process.exit(isShown ? TOLD : 1);
}
