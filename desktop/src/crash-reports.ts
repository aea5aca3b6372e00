import { type ServiceEnvironment, serviceEnvironment } from '@zarvo/native-contract/service-environment';
import type { UsageMessage } from '@zarvo/native-contract/usage-message';
import { launchTrace } from './launch-trace';

interface CrashReportOptions {
  /** Where failures are told to, as the pages tell theirs; a build names it. */
  receiver: string;
  version: string;
  commit: string;
}

/** The process ends once its failure is told, or after this. */
const PATIENCE_MS = 3_000;
/** Paths, and whatever else stands in a line, stay here: `async DesktopHost.start (application-5X.js:10:20)`. */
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

/** What doesn't arrive is lost: nobody's work waits for it. */
export async function reportCrash(error: unknown): Promise<void> {
  await tell?.(error).catch(() => undefined);
}

async function send(
  error: unknown,
  environment: ServiceEnvironment,
  { receiver, version, commit }: CrashReportOptions,
): Promise<void> {
  // A start has no time to read it.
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

/** Where it happened. What a failure says may name a customer, a sum or a folder, so its words stay here. */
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
