import { randomBytes } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { HostSettings, ViewSettings } from './page/messages';
import { RECEIVER } from './page/messages';
import type { ProtocolSession } from './protocol';

/** The scripts that run in the pages, as they were built into the application's folder. */
export interface PageScripts {
  host: string;
  view: string;
}

export async function readPageScripts(resources: string): Promise<PageScripts> {
  const read = (name: string): Promise<string> =>
    readFile(join(resources, 'desktop', 'page', `${name}.js`), 'utf8');
  const [host, view] = await Promise.all([read('host'), read('view')]);
  return { host, view };
}

/** A name that no page can know beforehand. */
export function bindingName(): string {
  return `zarvo${randomBytes(8).toString('hex')}`;
}

/**
 * Has a script run before those of every page that the session will show, with a way to answer the desktop process.
 * Gives the text of it, for a page that was there already.
 */
export async function installPageScript(
  session: ProtocolSession,
  script: string,
  settings: HostSettings | ViewSettings,
): Promise<string> {
  const source = `(() => {\n${script}\npage.start(${JSON.stringify(settings)});\n})()`;
  await Promise.all([
    session.send('Runtime.enable'),
    session.send('Page.enable'),
    session.send('Runtime.addBinding', { name: settings.binding }),
    session.send('Page.addScriptToEvaluateOnNewDocument', { source }),
  ]);
  return source;
}

/** The expression that calls a method of the receiver which a page's script offers. */
export function receiverCall(method: string, args: unknown[]): string {
  // Parsed there, so that no text of an argument can ever be read as a script.
  const json = JSON.stringify(JSON.stringify(args));
  return `globalThis[Symbol.for(${JSON.stringify(RECEIVER)})].${method}(...JSON.parse(${json}))`;
}
