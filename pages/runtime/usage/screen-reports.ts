/*
 * Follows the screens a user opens and reports each view, the filters changed on it, prints from
 * the browser and error texts shown. `followScreens` drives it: an opened screen ends the visit
 * before it and starts a new ReportedVisit, which holds its view back for a moment so that names
 * for the ids in its address can arrive. The current visit is module state, shared with the watch
 * for errors, which uses it to report a text once per visit.
 */
import { type Properties, setAnalyticsProperties, track } from '../analytics/events';
import { followScreens, lastInputAt, markedRowCount, type ScreenVisit } from '../analytics/screen-visit';
import { isPhoneLayout, isTouchMode } from '../appearance/input-mode';
import { storedTextSize } from '../appearance/text-size';
import { storedTheme } from '../appearance/theme';
import { queryClient } from '../books/query-cache';
import { hostBridge } from '../host/bridges';
import { type FilterChange, filterChanges, RecordNames } from './filters';
import { nameScreen, type ScreenName } from './screen-names';

const VIEW_AFTER_MS = 400;
const NAMES_AFTER_MS = 500;
/**
 * Bounds the wait for names: by its timers a view goes out after 400 + 8 × 500 = 4,400 ms at the
 * latest.
 */
const MOST_WAITS = 8;
const CHANGES_AFTER_MS = 1_500;
/** How long after the user's last input a change still counts as his. Later ones were made by the screen itself. */
const INPUT_COUNTS_MS = 5_000;
const ERRORS_AFTER_MS = 300;
const LONGEST_ERROR = 500;

/**
 * One screen from its opening to its end. The view is sent exactly once, by timer or by `end`, and
 * filter changes are gathered only after it, so they never precede it.
 */
class ReportedVisit {
  readonly #visit: ScreenVisit;
  readonly #previous: ScreenName | null;
  readonly #changes = new Map<string, FilterChange>();
  readonly errors = new Set<string>();
  name: ScreenName;
  #isViewed = false;
  #waits = 0;
  #viewTimer: ReturnType<typeof setTimeout>;
  #changesTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(visit: ScreenVisit, previous: ScreenName | null) {
    this.#visit = visit;
    this.#previous = previous;
    this.name = nameScreen(visit.pathname, visit.search, visit.route);
    setAnalyticsProperties({ ...this.name });
    this.#viewTimer = setTimeout(() => this.#view(), VIEW_AFTER_MS);
  }

  /**
   * Forces out a view that is still waiting, so a screen left within 400 ms is reported too. A
   * second call sends nothing, as the view is marked and the changes are cleared.
   */
  end(): void {
    this.#view(true);
    this.#sendChanges();
  }

  searched(before: Properties): void {
    const input = lastInputAt();
    // Both conditions are needed: input from before the opening belongs to the former screen, and
    // older input doesn't explain a change made now.
    const byUser = input > this.#visit.openedAt && Date.now() - input < INPUT_COUNTS_MS;
    if (!this.#isViewed || !byUser) return;
    for (const change of filterChanges(before, this.#visit.search)) {
      // Keeps the value from before the first change of a burst. A to B to C sends one event from
      // A to C; A to B and back to A is dropped when sending.
      const { previous } = this.#changes.get(change.filter) ?? change;
      this.#changes.set(change.filter, { ...change, previous });
    }
    clearTimeout(this.#changesTimer);
    this.#changesTimer = setTimeout(() => this.#sendChanges(), CHANGES_AFTER_MS);
  }

  #view(now = false): void {
    if (this.#isViewed) return;
    clearTimeout(this.#viewTimer);
    const names = new RecordNames();
    const { search, pathname, via } = this.#visit;
    // Waits only while a query is running and an id has no name yet. The RecordNames object is
    // made anew on each try, because it reads the cache just once.
    if (!now && this.#waits < MOST_WAITS && queryClient.isFetching() > 0 && names.lacksNames(search)) {
      this.#waits += 1;
      this.#viewTimer = setTimeout(() => this.#view(), NAMES_AFTER_MS);
      return;
    }
    this.#isViewed = true;
    const [title = ''] = document.title.split(' | ');
    // A screen outside the menu takes the first part of the page title, or else its route. This
    // changes the visit's own name, so later filter events and the next view's `previous_screen`
    // carry it too.
    this.name.screen ??= title && title !== 'Zarvo' ? title : this.name.route;
    setAnalyticsProperties({ ...this.name, ...screenEnvironment() });
    const named = names.namedFilters(search);
    track('$pageview', {
      ...this.name,
      $current_url: location.href,
      $pathname: pathname,
      via,
      previous_screen: this.#previous?.screen ?? null,
      previous_route: this.#previous?.route ?? null,
      ...named,
      filter_count: Object.keys(named.filters).length,
    });
  }

  #sendChanges(): void {
    clearTimeout(this.#changesTimer);
    const names = new RecordNames();
    const { filters } = names.namedFilters(this.#visit.search);
    for (const { filter, ...change } of this.#changes.values()) {
      if (change.value === change.previous) continue;
      const [value, previous] = [names.named(change.value), names.named(change.previous)];
      track('filter_changed', {
        ...this.name,
        filter,
        value: value.value,
        previous: previous.value,
        ...(value.id !== undefined && { value_id: value.id }),
        ...(previous.id !== undefined && { previous_id: previous.id }),
        filters,
        seconds_on_screen: Math.round((Date.now() - this.#visit.openedAt) / 1000),
      });
    }
    this.#changes.clear();
  }
}

/**
 * Stays set after a screen is left, so that the next one can still name it as the previous screen.
 */
let current: ReportedVisit | null = null;

/** Reports each screen that is opened, in the words of the menu. */
export function reportScreens(): void {
  followScreens({
    opened(visit) {
      // Must come before the new visit is made: it may fill in the name that the new visit takes
      // as its previous one, and the new visit's constructor replaces the analytics properties.
      current?.end();
      current = new ReportedVisit(visit, current?.name ?? null);
    },
    searched: (_, before) => current?.searched(before),
    left: () => current?.end(),
  });
  window.addEventListener('beforeprint', () => {
    if (!hostBridge()) track('report_printed', { output: 'browser', marked_rows: markedRowCount() });
  });
}

/** In what surroundings the screen is seen, such as its size. */
function screenEnvironment(): Properties {
  const { connection } = navigator as { connection?: { effectiveType?: string } };
  return {
    text_size: storedTextSize(),
    theme: storedTheme(),
    input_mode: isTouchMode() ? 'touch' : 'keys',
    phone_layout: isPhoneLayout(),
    window_size: `${innerWidth}x${innerHeight}`,
    connection: connection?.effectiveType ?? null,
    online: navigator.onLine,
  };
}

const SHOWN_ERRORS = '[role=alert], [data-toast]';

/** Reports each error text that a screen shows, once. */
export function watchShownErrors(): void {
  let isWaiting = false;
  const scan = () => {
    isWaiting = false;
    for (const element of document.querySelectorAll<HTMLElement>(SHOWN_ERRORS)) {
      const kind = element.querySelector<HTMLElement>('[data-kind]')?.dataset.kind;
      const isToast = element.dataset.toast !== undefined;
      // Toasts also carry good news, so only errors and warnings count; an alert is reported
      // whatever its kind.
      if (isToast && kind !== 'error' && kind !== 'warning') continue;
      const message = element.textContent.replace(/\s+/g, ' ').trim();
      if (!message || current?.errors.has(message)) continue;
      // Remembers the full text, while the report is cut to 500 characters.
      current?.errors.add(message);
      const shownAs = isToast ? `toast_${kind}` : 'alert';
      track('error_shown', { message: message.slice(0, LONGEST_ERROR), shown_as: shownAs });
    }
  };
  // Catches errors that were on the page before the observer starts.
  scan();
  // The first change starts a wait of 300 ms and those that follow join it, so a busy page causes
  // one scan, not one per change.
  new MutationObserver(() => {
    if (isWaiting) return;
    isWaiting = true;
    setTimeout(scan, ERRORS_AFTER_MS);
  }).observe(document.body, { subtree: true, childList: true, characterData: true });
}
