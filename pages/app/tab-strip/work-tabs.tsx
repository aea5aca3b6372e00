import type { TabStripState, TabsBridge } from '@zarvo/native-contract/bridge';
import { type KeyboardEvent, useEffect, useRef } from 'react';
import { CloseIcon } from '~/kit/fields/icons';
import { shortcutProps } from '~/kit/keyboard/key-hint';
import { classNames } from '~/kit/theme/class-names';
import { keyText } from '~/runtime/keyboard/key-text';
import styles from './work-tabs.module.css';

interface WorkTabsProps {
  state: TabStripState;
  tabs: TabsBridge;
  act: (action: Promise<unknown>) => void;
}

export function WorkTabs({ state, tabs: bridge, act }: WorkTabsProps) {
  const { tabs, activeId } = state;
  const dragged = useRef<string | null>(null);

  useEffect(() => {
    // The whole tab, with the button that closes it.
    tabElement(activeId)?.parentElement?.scrollIntoView({ block: 'nearest', inline: 'nearest' });
  }, [activeId]);

  const focusedId = useRef<string | null>(null);
  useEffect(() => {
    const gone = focusedId.current !== null && !tabs.some(({ id }) => id === focusedId.current);
    if (gone && document.activeElement === document.body) tabElement(activeId)?.focus();
  }, [tabs, activeId]);

  const pressKey = (event: KeyboardEvent, index: number) => {
    const id = tabs[index]?.id ?? '';
    const target = targetIndex(event.key, index, tabs.length);
    if (event.key === 'Delete') act(bridge.close(id));
    else if (target === null) return;
    else if (event.ctrlKey && event.shiftKey) act(bridge.move(id, target));
    else tabElement(tabs[target]?.id ?? '')?.focus();
    event.preventDefault();
  };

  return (
    <div className={styles.tabs}>
      {/* The tab list names its tabs and doesn't hold them: they stand beside their close buttons, which no tab list
          may hold. */}
      <div role="tablist" aria-label="Work tabs" aria-owns={tabs.map(({ id }) => elementId(id)).join(' ')} />
      {tabs.map((tab, index) => {
        const { id, title, company, year, dirty, error } = tab;
        const active = id === activeId;
        const details = [title, company, year, dirty && 'Unsaved changes', error];
        return (
          // biome-ignore lint/a11y/noStaticElementInteractions: keys move tabs too.
          <div
            key={id}
            className={classNames(styles.tab, active && styles.active)}
            draggable
            onDragStart={event => {
              dragged.current = id;
              event.dataTransfer.effectAllowed = 'move';
            }}
            onDragEnd={() => {
              dragged.current = null;
            }}
            onDragOver={event => {
              if (dragged.current) event.preventDefault();
            }}
            onDrop={() => {
              if (dragged.current && dragged.current !== id) act(bridge.move(dragged.current, index));
            }}
          >
            <button
              id={elementId(id)}
              type="button"
              role="tab"
              aria-selected={active}
              tabIndex={active ? 0 : -1}
              title={details.filter(Boolean).join(' · ')}
              className={styles.title}
              onClick={() => act(bridge.activate(id))}
              onKeyDown={event => pressKey(event, index)}
              onFocus={() => {
                focusedId.current = id;
              }}
            >
              <span className={styles.name}>
                <span className={styles.text}>{title || 'Zarvo'}</span>
                {dirty && (
                  <span role="img" aria-label="Unsaved changes" className={styles.dirty}>
                    ●
                  </span>
                )}
                {error && (
                  <span role="img" aria-label="Tab failed to load" className={styles.failed}>
                    !
                  </span>
                )}
              </span>
              {(company || year) && (
                <span className={styles.place}>
                  <span className={styles.text}>{company}</span>
                  {year && (
                    <span className={styles.year}>
                      {company && ' · '}
                      {year}
                    </span>
                  )}
                </span>
              )}
            </button>
            <button
              type="button"
              tabIndex={-1}
              aria-label={`Close ${title || 'tab'}`}
              title={`Close tab (${keyText('closeTab')})`}
              className={styles.close}
              onClick={() => act(bridge.close(id))}
              {...(active && shortcutProps('closeTab'))}
            >
              <CloseIcon />
            </button>
          </div>
        );
      })}
    </div>
  );
}

function targetIndex(key: string, index: number, count: number): number | null {
  if (key === 'ArrowRight') return (index + 1) % count;
  if (key === 'ArrowLeft') return (index - 1 + count) % count;
  if (key === 'Home') return 0;
  return key === 'End' ? count - 1 : null;
}

function elementId(tabId: string): string {
  return `tab-${tabId}`;
}

function tabElement(tabId: string): HTMLElement | null {
  return document.getElementById(elementId(tabId));
}
