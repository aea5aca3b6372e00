/*
 * Puts a fatal error before the user by the first means that works: a browser window with a small
 * page of its own, then a message box of the system. The terminal gets the text in either case. A
 * failure on the way becomes false instead of an exception, so that the next means can be tried
 * and the caller learns whether anything was shown.
 */
import { mkdtemp } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { discard } from '@zarvo/service/held-files';
import { startBrowser } from './browser';
import { type CommandResult, runCommand, runPowerShell } from './command';
import { findBrowser } from './find-browser.mjs';
import { isHeadless } from './window-start';

/**
 * Commands are ended after five seconds by default, which would take the message away while it is
 * being read.
 */
const READING_MS = 10 * 60_000;

/**
 * Shows an error while there is no window to show it in, and waits until the user has closed it. False where it can't
 * be shown.
 */
export async function showFatalBox(title: string, text: string, environment = process.env): Promise<boolean> {
  console.error(`${title}: ${text}`);
  if (isHeadless(environment)) return false;
  const binary = findBrowser(environment);
  if (binary && (await showInBrowser(binary, title, text))) return true;
  return showBySystem(title, text);
}

async function showInBrowser(binary: string, title: string, text: string): Promise<boolean> {
  const profile = await mkdtemp(join(tmpdir(), 'zarvo-message-'));
  try {
    // The encoding is needed even after the HTML escaping: a `#`, as in `&#60;`, would otherwise
    // begin the URL's fragment and cut the page off.
    const page = `data:text/html;charset=utf-8,${encodeURIComponent(messagePage(title, text))}`;
    const browser = await startBrowser({
      binary,
      profile,
      headless: false,
      arguments: [`--app=${page}`, '--window-size=520,260', '--class=Zarvo'],
    });
    const targetId = await browser.firstPage;
    // A browser may go on running without a window, and the wait below is for the end of its
    // process.
    browser.session.on('Target.targetDestroyed', event => {
      if (event.targetId === targetId) browser.session.post('Browser.close');
    });
    await browser.ended;
    return true;
  } catch {
    return false;
  } finally {
    await discard(profile, { recursive: true });
  }
}

function messagePage(title: string, text: string): string {
  return `<!doctype html>
<meta charset="utf-8">
<title>${escapeHtml(title)}</title>
<style>
  :root { color-scheme: light dark; font: 14px/1.45 system-ui, sans-serif }
  p { white-space: pre-line; overflow-wrap: anywhere }
  button { float: right; min-width: 5rem; padding: .35rem .9rem; font: inherit }
</style>
<p>${escapeHtml(text)}</p>
<button autofocus onclick="close()">OK</button>`;
}

async function showBySystem(title: string, text: string): Promise<boolean> {
  const { isDone } = await messageOfSystem(title, text);
  return isDone;
}

function messageOfSystem(title: string, text: string): Promise<CommandResult> {
  const options = { timeoutMs: READING_MS };
  if (process.platform === 'win32') {
    // Title and text travel through the input, parted by a NUL, so neither has to be quoted for
    // the script. The box takes the text first, hence index 1 before index 0.
    const script = `Add-Type -AssemblyName System.Windows.Forms; $text = [Console]::In.ReadToEnd() -split "\\0"; [Windows.Forms.MessageBox]::Show($text[1], $text[0])`;
    return runPowerShell(script, { ...options, input: `${title}\0${text}` });
  }
  if (process.platform === 'darwin') {
    // `on run` receives the title and the text as arguments, which keeps them out of the script's
    // source.
    const script = 'on run {title, text}\ndisplay alert title message text as critical\nend run';
    return runCommand('osascript', ['-e', script, title, text], options);
  }
  return runCommand('zenity', ['--error', '--no-markup', `--title=${title}`, `--text=${text}`], options);
}

function escapeHtml(text: string): string {
  // `<` becomes `&#60;`, for example.
  return text.replace(/[&<>"]/g, character => `&#${character.charCodeAt(0)};`);
}
