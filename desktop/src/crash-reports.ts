import { type ServiceEnvironment, serviceEnvironment } from '@zarvo/native-contract/service-environment';
import type { UsageMessage } from '@zarvo/native-contract/usage-message';
import { launchTrace } from './launch-trace';

interface CrashReportOptions {
  /** Where failures are told to, as the pages tell theirs; a build names it. */
  receiver: string;
  version: string;
  commit: string;
}

/** How long the process waits for its failure to be told before it ends. */
const PATIENCE_MS = 3_000;
/**
 * What is told of a line such as `async DesktopHost.start (application-5X.js:10:20)`: paths, and whatever else stands
 * there, stay here.
 */
const FRAME = /^ {4}at (?:([\w$.<> ]+?)(?: \[as \w+\])? \()?.*?([\w.-]+:\d+:\d+)\)?$/;

let tell: ((error: unknown) => Promise<void>) | null = null;

/** Failures are told only where this computer works with one of the product's own services. */
export function startCrashReports(controlUrl: string | null, options: CrashReportOptions): void {
  const environment = controlUrl && options.receiver ? serviceEnvironment(controlUrl) : null;
  if (environment) {
    tell = error => send(error, environment, options);
    process.on('uncaughtException', async error => {
      console.error(error);
      await reportCrash(error);
      process.exit(1);
    });
  }
  launchTrace('crash-reports-started');
}

/** Tells of a failure. A report that doesn't arrive is lost: nobody's work waits for it. */
export async function reportCrash(error: unknown): Promise<void> {
  await tell?.(error).catch(() => undefined);
}

async function send(
  error: unknown,
  environment: ServiceEnvironment,
  { receiver, version, commit }: CrashReportOptions,
): Promise<void> {
  // The HTTP client is read only here, since a start has no time for it.
  const { requestJson } = await import('@zarvo/service/http-client');
  const message: UsageMessage = {
    event: '$exception',
    at: new Date().toISOString(),
    user: null,
    groups: {},
    properties: { environment, product: 'desktop', app_version: version, commit, ...failureFacts(error) },
  };
  await requestJson(receiver, { method: 'POST', body: [message], timeoutMs: PATIENCE_MS });
}

/**
 * What is told of a failure: where it happened. Its own words may name a customer, a sum or a folder, so they stay
 * here.
 */
function failureFacts(error: unknown): Record<string, unknown> {
  if (!(error instanceof Error)) return { name: typeof error };
  const { name, message, stack = '' } = error;
  const frames = stack
    .replace(message, '')
    .split('\n')
    .map(line => FRAME.exec(line));
  return {
    name,
    ...('code' in error && { code: error.code }),
    stack: frames.flatMap(frame => (frame ? [`${frame[1] ?? ''} (${frame[2]})`.trim()] : [])).join('\n'),
  };
}
