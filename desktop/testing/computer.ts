/*
 * Runs the host and sessions of a desktop process inside the test's own process, with no window.
 * openComputer takes the user data folder given or makes a temporary one, builds the host and the
 * sessions on it, and sets a session from the token. Tests then call methods through the sessions,
 * or send HTTP requests to the engine with the address and headers of a tab's session.
 * closeComputer also deletes a folder that the caller gave, so a test that wants the same computer
 * again has to stop the sessions itself.
 */
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import type { LedgerSession } from '@zarvo/native-contract/ledger-session';
import { DesktopHost } from '../src/host/desktop-host';
import type { DesktopHostOptions } from '../src/host/shared-state';
import { ownerFile } from '../src/platform/key-places';
import { openSecrets } from '../src/platform/secrets';
import { DesktopSessions, type DesktopSessionsOptions } from '../src/sessions/desktop-sessions';

export interface ComputerOptions extends DesktopSessionsOptions {
  controlUrl: string;
  token: string;
  /** The user data folder of an earlier run, for the same computer again. */
  userData?: string;
  host?: Partial<DesktopHostOptions>;
}

/** A desktop process without its window: one user data folder is one computer. */
export class Computer {
  readonly userData: string;
  readonly host: DesktopHost;
  readonly sessions: DesktopSessions;
  /** What each tab was told, in order. */
  readonly told: [tabId: string, session: LedgerSession | null][] = [];

  constructor(userData: string, { controlUrl, host, ...options }: ComputerOptions) {
    this.userData = userData;
    // The caller's host options are spread last, so they win over the platform and control address
    // set here.
    this.host = new DesktopHost({
      platform: hostPlatform(userData),
      controlUrl,
      ...host,
    });
    // A caller's own onSessionChanged replaces the one here, and then `told` stays empty.
    this.sessions = new DesktopSessions(this.host, {
      retryDelaysMs: [10, 30],
      onSessionChanged: (tabId, session) => this.told.push([tabId, session]),
      ...options,
    });
  }

  call(method: string, input: object) {
    return this.sessions.call('tab', method, input);
  }

  /** Calls the engine as a page does; the answer's own message becomes the failure's. */
  async request(method: string, path: string, body?: object, tabId = 'tab') {
    const session = this.sessions.getSession(tabId);
    if (!session) throw new Error('The tab has no books');
    const answer = await fetch(`${session.apiBaseUrl}/api/${path}`, {
      method,
      headers: session.headers,
      ...(body && { body: JSON.stringify(body) }),
    });
    // Read as text first, because an empty body isn't valid JSON; it becomes null.
    const text = await answer.text();
    const content = text ? JSON.parse(text) : null;
    if (!answer.ok) throw new Error(content.message);
    return content;
  }
}

export async function openComputer(options: ComputerOptions): Promise<Computer> {
  const userData = options.userData ?? (await mkdtemp(join(tmpdir(), 'zarvo-computer-')));
  const computer = new Computer(userData, options);
  await computer.sessions.setSession({ token: options.token });
  return computer;
}

export async function closeComputer({ sessions, userData }: Computer): Promise<void> {
  await sessions.shutdown();
  await rm(userData, { recursive: true, force: true });
}

export function hostPlatform(userData: string): DesktopHostOptions['platform'] {
  // `dist` is taken from the current working directory, so the tests depend on where they are
  // started.
  return { userData, resources: resolve('dist'), secrets: openSecrets([ownerFile(userData)]) };
}
