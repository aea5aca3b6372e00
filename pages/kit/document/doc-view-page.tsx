/*
 * Frames a saved document with its tab title, header and sections, and leads the keyboard through
 * it. On opening, the heading takes the focus; from there a key leads into the first list, and
 * Escape leaves the page. Leaving is offered by button, screen key and Escape, which all run the
 * same `back` and need it to be given.
 */
import { type KeyboardEvent, type ReactNode, useEffect, useRef } from 'react';
import { PageTitle } from '~/runtime/page-title';
import { focusedElement } from '../keyboard/focus-context';
import { hasModifier } from '../keyboard/key-event';
import { DIALOG_SELECTOR, listRegions, mainContent } from '../keyboard/page-elements';
import { canHandleScreenKey, useScreenKeys } from '../keyboard/screen-keys';
import { WorkbenchHeader } from '../screen/workbench-header';
import styles from './document.module.css';
import { ToolButton } from './tool-button';

interface DocViewPageProps {
  title: string;
  /** The tab's title, where the heading isn't enough. */
  seoTitle?: string | undefined;
  tags?: ReactNode;
  actions?: ReactNode;
  back?: { run: () => void; label: string } | undefined;
  /** The document's sections. */
  children: ReactNode;
}

/** The page of a saved document. */
export function DocViewPage({ title, seoTitle, tags, actions, back, children }: DocViewPageProps) {
  const heading = useRef<HTMLHeadingElement>(null);
  // Runs once, on mount: a focus that is already set stays, and later renders don't pull it back.
  useEffect(() => {
    if (!focusedElement()) heading.current?.focus({ preventScroll: true });
  }, []);
  useScreenKeys({ back });

  const leave = (event: KeyboardEvent) => {
    // React events bubble along the component tree, even out of portals, so an Escape meant for a
    // dialog in `actions` can arrive here.
    const inDialog = event.target instanceof Element && event.target.closest(DIALOG_SELECTOR);
    if (event.key !== 'Escape' || hasModifier(event) || inDialog || !back) return;
    if (!canHandleScreenKey(event.nativeEvent)) return;
    event.preventDefault();
    event.stopPropagation();
    back.run();
  };
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: Escape leaves the page from everywhere in it.
    <div className={styles.page} onKeyDown={leave}>
      <PageTitle title={seoTitle ?? title} />
      <WorkbenchHeader title={title} beside={tags} heading={{ ref: heading, onKeyDown: goToFirstRow }}>
        {back && <ToolButton job="back" label={back.label} onClick={back.run} />}
        {actions}
      </WorkbenchHeader>
      {children}
    </div>
  );
}

function goToFirstRow(event: KeyboardEvent): void {
  const wanted = event.key === 'ArrowDown' || event.key === 'Enter';
  // A key held down doesn't rush on into the list.
  if (!wanted || event.repeat || hasModifier(event)) return;
  const main = mainContent();
  const list = main && listRegions(main)[0];
  // A grid takes the focus itself; in a plain table one of the rows does.
  const row = list?.matches('[tabindex="0"]') ? list : list?.querySelector<HTMLElement>('[tabindex="0"]');
  // A `LineTable` without rows has no tab stop; the key then keeps its usual effect.
  if (!row) return;
  event.preventDefault();
  event.stopPropagation();
  row.focus();
}
