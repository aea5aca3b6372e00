import { useEffect, useLayoutEffect, useRef } from 'react';
import { track } from '~/runtime/analytics/events';
import { type HeldPress, type KeyPress, matchesJob } from '~/runtime/keyboard/key-press';
import { currentPlatform, type Platform } from '~/runtime/keyboard/platform';
import { type JobId, jobIds, jobTable } from '~/runtime/keyboard/shortcut-table';
import { type FocusContext, focusedElement, readFocusContext } from './focus-context';
import { defaultWhen, type FocusRule } from './focus-rules';
import { isOpenKey } from './key-event';
import { isListLoading, onListStateChange } from './list-states';
import { closeOpenList } from './open-list';
import { isScreenCovered } from './page-elements';
import { registerSaveKeys } from './save-keys';
import { registerScreenKeys, type ScreenKeyItem, sameScreenKeys } from './screen-key-registry';
import { useUnchanged } from './unchanged';

interface ScreenKeyBinding {
  readonly run: (press: KeyboardEvent) => void;
  /** What the legend shows in place of the job's own label. */
  readonly label?: string | undefined;
  readonly when?: FocusRule | undefined;
  /** False: no key runs the job and the legend hides it. */
  readonly enabled?: boolean | undefined;
  /**
   * The job saves before it does its work, so that its key settles what stands in the fields as that of "save" does.
   */
  readonly saves?: boolean | undefined;
}

/** The jobs that a screen runs, each with its action. */
export type ScreenKeyBindings = { readonly [Job in JobId]?: ScreenKeyBinding | (() => void) | undefined };

type LatestBindings = () => ScreenKeyBindings;

/** A print or an export that was pressed while a list was loading, and runs once all have loaded. */
let deferred: { readonly job: JobId; readonly latest: LatestBindings; readonly event: KeyboardEvent } | null =
  null;

const UNCOUNTED_JOBS: ReadonlySet<JobId> = new Set(['back', 'focusFilters', 'focusList', 'jump', 'moveRow']);

const TEXT_ENTRY_SELECTOR =
  'input:not([type=checkbox], [type=radio], [type=button], [type=submit]), textarea, [contenteditable]:not([contenteditable=false])';

/** The shown screens and dialogs that have jobs, in the order in which they came. */
const screens = new Set<(event: KeyboardEvent) => boolean>();

function pressScreens(event: KeyboardEvent): void {
  for (const press of screens) if (press(event)) return;
}

/** Runs a screen's jobs by their keys for as long as the screen is shown. */
export function useScreenKeys(bindings: ScreenKeyBindings): void {
  const current = useRef(bindings);
  useLayoutEffect(() => {
    current.current = bindings;
  });
  // The keys work as soon as the screen stands there: on a busy computer one may come before effects that wait for a
  // pause.
  useLayoutEffect(() => {
    const latest = () => current.current;
    const press = (event: KeyboardEvent) => runScreenKey(event, latest(), currentPlatform(), latest);
    // One listener serves all screens from the first one on. It must come before that of a toast, which listens for F6,
    // too.
    window.addEventListener('keydown', pressScreens);
    screens.add(press);
    const forgetSaveKeys = registerSaveKeys(key =>
      jobIds.some(job => bindingOf(latest(), job)?.saves && matchesJob(key, job)),
    );
    return () => {
      screens.delete(press);
      forgetSaveKeys();
      if (deferred?.latest === latest) deferred = null;
    };
  }, []);

  const items = useUnchanged(boundItems(bindings), sameScreenKeys);
  useEffect(() => registerScreenKeys(items), [items]);
}

/** Whether a press may run a job of the screen or of the frame at all. */
export function canHandleScreenKey(event: KeyboardEvent): boolean {
  return isOpenKey(event) && !event.repeat && !isScreenCovered();
}

function runScreenKey(
  event: KeyboardEvent,
  bindings: ScreenKeyBindings,
  platform: Platform,
  latest: LatestBindings,
): boolean {
  if (!findScreenKeyJob(event, bindings, platform) || !canHandleScreenKey(event)) return false;
  const context = readFocusContext();
  const job = findScreenKeyJob(event, bindings, platform, context);
  const waiting = job ? null : jobAfterLoading(event, bindings, platform, context);
  const pressed = job ?? waiting;
  if (!pressed) return false;

  event.preventDefault();
  // A shown toast listens on the window, too, and would take the focus with F6 even though the key was used here.
  event.stopImmediatePropagation();
  countPress(pressed, event);
  closeOpenList();
  if (waiting) deferred = { job: waiting, latest, event };
  // The job is looked up anew: a name that stood in the field with the open list may have changed what it works on.
  else bindingOf(latest(), pressed)?.run(event);
  return true;
}

/** Presses a key for a button, or one that was held: the focused element gets it as if it had been typed. */
export function dispatchPress(press: KeyPress | HeldPress): boolean {
  const target = focusedElement() ?? document.body;
  const options = { ...press, bubbles: true, cancelable: true, composed: true };
  const keydown = new KeyboardEvent('keydown', options);
  // Which keys belong to one word is told by when they were typed, not by how fast a busy computer writes them.
  if ('timeStamp' in press) Object.defineProperty(keydown, 'timeStamp', { value: press.timeStamp });
  const unhandled = target.dispatchEvent(keydown);
  target.dispatchEvent(new KeyboardEvent('keyup', options));
  return !unhandled;
}

function findScreenKeyJob(
  event: KeyboardEvent,
  bindings: ScreenKeyBindings,
  platform: Platform,
  context?: FocusContext,
): JobId | null {
  const found = jobIds.find(job => {
    const binding = bindingOf(bindings, job);
    if (!binding || binding.enabled === false || !matchesJob(event, job, platform)) return false;
    // While a text is typed, the key of "delete" deletes a word of it.
    if (job === 'delete' && event.target instanceof Element && event.target.closest(TEXT_ENTRY_SELECTOR))
      return false;
    return !context || (binding.when ?? defaultWhen(job, true))(context);
  });
  return found ?? null;
}

function jobAfterLoading(
  event: KeyboardEvent,
  bindings: ScreenKeyBindings,
  platform: Platform,
  context: FocusContext,
): JobId | null {
  if (!context.loading) return null;
  const job = findScreenKeyJob(event, bindings, platform, { ...context, loading: false });
  return job === 'print' || job === 'export' ? job : null;
}

onListStateChange(() => {
  if (deferred) queueMicrotask(runDeferred);
});

function runDeferred(): void {
  if (!deferred || isListLoading()) return;
  const { job, latest, event } = deferred;
  deferred = null;
  const binding = bindingOf(latest(), job);
  if (binding?.enabled !== false) binding?.run(event);
}

function countPress(job: JobId, event: KeyboardEvent): void {
  if (jobTable[job].group === 'fields' || UNCOUNTED_JOBS.has(job)) return;
  track('screen_key', { job, by: event.isTrusted ? 'key' : 'button' });
}

function bindingOf(bindings: ScreenKeyBindings, job: JobId): ScreenKeyBinding | null {
  const binding = bindings[job];
  return typeof binding === 'function' ? { run: () => binding() } : (binding ?? null);
}

function boundItems(bindings: ScreenKeyBindings): ScreenKeyItem[] {
  return jobIds.flatMap(job => {
    const binding = bindingOf(bindings, job);
    if (!binding) return [];
    const { label, when, enabled } = binding;
    return [{ job, label, when, bound: true, enabled: enabled !== false }];
  });
}
