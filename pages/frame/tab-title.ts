import type { TabUpdate } from '@zarvo/native-contract/bridge';
import { useEffect } from 'react';
import { mainContent } from '~/kit/keyboard/page-elements';
import { getDesktopContext } from '~/runtime/desktop-tab/tab-context';
import { tabsBridge } from '~/runtime/host/bridges';

/** The books that the tab shows; none while it offers companies to choose from. */
interface TabBooks {
  company: string;
  year: string;
}

let lastSent = '';

/** Names the desktop's tab after the heading of its screen, whatever changes that. */
export function useTabTitle(books: TabBooks | null): void {
  const { company = '', year = '' } = books ?? {};
  const launcher = books === null;
  useEffect(() => followHeading(launcher, company, year), [launcher, company, year]);
}

function followHeading(launcher: boolean, company: string, year: string): (() => void) | undefined {
  const tabs = tabsBridge();
  const context = getDesktopContext();
  // A tab that is about to open its year again keeps the name that it had.
  if (!tabs || !context?.tabId || (launcher && context.restore)) return;
  let frame = 0;
  const schedule = () => {
    cancelAnimationFrame(frame);
    frame = requestAnimationFrame(() => {
      // The first screen is on its way, and the tab keeps the name that it had.
      if (!launcher && !mainContent()?.hasChildNodes()) return;
      const update: TabUpdate = { title: launcher ? 'Zarvo' : headingText(), company, year };
      const text = JSON.stringify(update);
      if (text === lastSent) return;
      lastSent = text;
      tabs.update(update).catch(() => undefined);
    });
  };
  schedule();
  const observer = new MutationObserver(schedule);
  observer.observe(document.body, { childList: true, characterData: true, subtree: true });
  return () => {
    cancelAnimationFrame(frame);
    observer.disconnect();
  };
}

function headingText(): string {
  const heading =
    document.querySelector('[data-page-heading]') ?? mainContent()?.querySelector('h1, h2') ?? null;
  return heading?.getAttribute('data-page-heading') || heading?.textContent?.trim() || 'Main menu';
}
