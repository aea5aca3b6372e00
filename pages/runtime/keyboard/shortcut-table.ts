// The one vocabulary of keys: the same key does the same job on every screen. Key handling, legend, touch
// buttons, titles and help all read this table. Its order matters: of several jobs on one key, the first that
// applies runs.

export type JobGroup = 'everywhere' | 'tabs' | 'fields' | 'lists' | 'actions';

/**
 * One combination of keys. Held keys are compared exactly, so a flag left out means that key must
 * be up: `{ key: 'F7' }` does not match Shift+F7, which leaves that press to `drafts`. When
 * several of the naming fields are set, `shows` comes first, then `codes`, `code` and `key`.
 */
export interface KeyBinding {
  /** The event's key value, for named keys. */
  readonly key?: string;
  /** The physical key, for letters, digits and punctuation: a job keeps its key on every keyboard layout. */
  readonly code?: string;
  /**
   * Several physical keys for one job, any of which matches. A button can't send such a binding,
   * as no single key stands for it; whoever handles the job has to read from the event which key
   * it was.
   */
  readonly codes?: readonly string[];
  /** Ctrl on Windows and Linux, Command on macOS. */
  readonly mod?: boolean;
  /** The Control key itself, on every platform. */
  readonly ctrl?: boolean;
  /**
   * Option on a Mac, shown as "⌥". It can change the character that a letter key types, so letters
   * held with it are bound by `code`.
   */
  readonly alt?: boolean;
  /**
   * On some keys this alone separates two jobs: `KeyT` with `mod` is `newTab`, and with Shift as
   * well it is `reopenTab`.
   */
  readonly shift?: boolean;
  /** Keys that are handled elsewhere, only to be shown. Such a binding matches no event. */
  readonly shows?: string;
}

/**
 * A job's words and its keys on each platform. The first binding of a list has a special part:
 * `keyText` shows it and `pressFor` sends it from a button. The later ones are further ways to the
 * same job, so a new key that should not change the legend goes at the end.
 */
interface ShortcutJob {
  readonly label: string;
  /** What the legend shows, where the label is too long for it. */
  readonly short?: string;
  /**
   * Matching does not look at the group. Jobs of different groups may therefore share a key, as
   * `next` and `open` share Enter, and the caller has to know which of them applies.
   */
  readonly group: JobGroup;
  /**
   * Used on every system other than a Mac. `mod` and `ctrl` both mean the Ctrl key here, so two
   * bindings that differ only in these are one and the same press.
   */
  readonly windows: readonly KeyBinding[];
  /**
   * Here `mod` and `ctrl` are two keys: `nextTab` answers to Control+Tab but not to Command+Tab.
   */
  readonly mac: readonly KeyBinding[];
}

/**
 * `satisfies` checks each entry against `ShortcutJob` and still keeps the exact names, from which
 * `JobId` is made; a type annotation of `Record<string, ShortcutJob>` would reduce them to
 * `string`. The entries call `same`, `alt` and `altShift` while the module loads, which works
 * because function declarations are hoisted. Turned into `const` arrows below the table, they
 * would throw here.
 */
const jobs = {
  help: {
    label: 'Keyboard help',
    short: 'Help',
    group: 'everywhere',
    windows: [{ key: 'F1' }],
    mac: [{ key: 'F1' }, { code: 'Slash', mod: true }],
  },
  menu: { label: 'Open a menu', group: 'everywhere', ...same({ shows: '1–9', alt: true }) },
  dayStatus: { label: 'Day Status', group: 'everywhere', ...same({ code: 'Digit0', alt: true }) },
  goTo: { label: 'Go to a page or report', group: 'everywhere', ...same(altShift('KeyM')) },
  workingDate: { label: 'Working date and time', group: 'everywhere', ...same(altShift('KeyD')) },
  adminLock: {
    label: 'Lock again (admin PIN)',
    short: 'Lock',
    group: 'everywhere',
    ...same(altShift('KeyL')),
  },
  company: { label: 'Company and year', short: 'Company', group: 'everywhere', ...same(altShift('KeyC')) },
  addToHome: {
    label: 'Add this screen to Home',
    short: 'Add to Home',
    group: 'everywhere',
    ...same(altShift('KeyF')),
  },
  firstSteps: {
    label: 'Next first step',
    short: 'Next step',
    group: 'everywhere',
    ...same(altShift('KeyS')),
  },
  back: { label: 'Leave the field', short: 'Leave field', group: 'everywhere', ...same({ key: 'Escape' }) },
  focusFilters: {
    label: 'Go to the filters',
    short: 'Filters',
    group: 'everywhere',
    ...same({ key: 'ArrowUp', mod: true }),
  },
  focusList: {
    label: 'Go to the list',
    short: 'List',
    group: 'everywhere',
    ...same({ key: 'ArrowDown', mod: true }),
  },
  navBack: {
    label: 'Previous screen',
    group: 'everywhere',
    windows: [{ key: 'ArrowLeft', alt: true }],
    mac: [{ code: 'BracketLeft', mod: true }],
  },
  navForward: {
    label: 'Next screen',
    group: 'everywhere',
    windows: [{ key: 'ArrowRight', alt: true }],
    mac: [{ code: 'BracketRight', mod: true }],
  },

  newTab: { label: 'New tab', group: 'tabs', ...same({ code: 'KeyT', mod: true }) },
  duplicateTab: {
    label: 'This page in a new tab',
    group: 'tabs',
    ...same({ code: 'KeyD', mod: true, shift: true }),
  },
  closeTab: { label: 'Close tab', group: 'tabs', ...same({ code: 'KeyW', mod: true }) },
  reopenTab: { label: 'Reopen closed tab', group: 'tabs', ...same({ code: 'KeyT', mod: true, shift: true }) },
  nextTab: {
    label: 'Next tab',
    group: 'tabs',
    ...same({ key: 'Tab', ctrl: true }, { key: 'PageDown', mod: true }),
  },
  previousTab: {
    label: 'Previous tab',
    group: 'tabs',
    ...same({ key: 'Tab', ctrl: true, shift: true }, { key: 'PageUp', mod: true }),
  },
  goToTab: {
    label: 'Go to tab 1–8, last tab',
    group: 'tabs',
    ...same({ shows: '1–8', mod: true }, { code: 'Digit9', mod: true }),
  },
  reloadTab: { label: 'Reload tab', group: 'tabs', ...same({ code: 'KeyR', mod: true }) },

  next: { label: 'Next field', short: 'Next', group: 'fields', ...same({ key: 'Enter' }) },
  move: { label: 'Move', group: 'fields', ...same({ shows: '↑↓←→' }) },
  edit: { label: 'Edit the text', short: 'Edit', group: 'fields', ...same({ key: 'End' }, { key: 'Home' }) },
  stopEdit: { label: 'Stop editing', group: 'fields', ...same({ key: 'Escape' }) },
  list: { label: 'List the choices', short: 'Choices', group: 'fields', ...same({ key: 'F2' }) },

  open: { label: 'Open', group: 'lists', ...same({ key: 'Enter' }) },
  jump: { label: 'Jump', group: 'lists', ...same({ shows: 'A–Z' }) },
  mark: { label: 'Mark', group: 'lists', ...same({ key: 'F2' }) },
  markAll: { label: 'Mark all', group: 'lists', ...same({ key: 'F8' }) },
  fullScreen: {
    label: 'Full screen list',
    short: 'Full screen',
    group: 'lists',
    ...same({ key: 'Enter', alt: true }),
  },

  save: {
    label: 'Save',
    group: 'actions',
    ...same({ key: 'F3' }, { code: 'KeyS', mod: true }, { key: 'Enter', mod: true }),
  },
  details: { label: 'Details', group: 'actions', ...same({ key: 'F4' }) },
  view: { label: 'Switch view', short: 'View', group: 'actions', ...same({ key: 'F5' }) },
  change: { label: 'Change', group: 'actions', ...same({ key: 'F6' }) },
  hold: { label: 'Hold as a draft', short: 'Hold', group: 'actions', ...same({ key: 'F7' }) },
  drafts: {
    label: 'Switch to another draft',
    short: 'Drafts',
    group: 'actions',
    ...same({ key: 'F7', shift: true }),
  },
  delete: {
    label: 'Delete',
    group: 'actions',
    windows: [{ key: 'Delete', mod: true }],
    mac: [{ key: 'Backspace', mod: true }],
  },
  new: { label: 'New', group: 'actions', ...same({ key: 'F9' }) },
  print: { label: 'Print', group: 'actions', ...same({ key: 'F10' }, { code: 'KeyP', mod: true }) },
  printOptions: { label: 'Print options', group: 'actions', ...same({ key: 'F10', shift: true }) },
  export: { label: 'Export to Excel', short: 'Export', group: 'actions', ...same({ key: 'F12' }) },
  moveRow: {
    label: 'Move the row',
    short: 'Move row',
    group: 'actions',
    ...same({ codes: ['ArrowUp', 'ArrowDown'], alt: true }),
  },
  addCharge: { label: 'Add a charge', short: 'Add charge', group: 'actions', ...same(alt('KeyC')) },
  mergeItem: {
    label: 'Merge into another item',
    short: 'Merge into',
    group: 'actions',
    ...same(alt('KeyM')),
  },
  priceHistory: { label: 'Rates billed before', short: 'Past rates', group: 'actions', ...same(alt('KeyH')) },
  anotherBatch: {
    label: 'Another batch of the item',
    short: 'Another batch',
    group: 'actions',
    ...same(alt('KeyB')),
  },
  alternatives: {
    label: 'Alternatives of the item',
    short: 'Alternatives',
    group: 'actions',
    ...same(alt('KeyA')),
  },
  openingStock: {
    label: 'Opening stock of the item',
    short: 'Opening stock',
    group: 'actions',
    ...same(alt('KeyO')),
  },
  addNew: { label: 'Add a new account or item', short: 'New', group: 'actions', ...same(alt('KeyN')) },
  clear: { label: 'Clear the entry', short: 'Clear', group: 'actions', ...same(alt('KeyX')) },
} satisfies Record<string, ShortcutJob>;

/**
 * Follows the table: a new entry is a valid id at once, and removing or renaming one makes the
 * compiler point at each typed use of the old name.
 */
export type JobId = keyof typeof jobs;

/**
 * The same object under a wider type. In `jobs` an entry without `short` has no such property in
 * its type; seen through this one, `short` is optional on each job and can be read for any id.
 */
export const jobTable: Readonly<Record<JobId, ShortcutJob>> = jobs;

/**
 * Keeps the order of the table, since `Object.keys` lists names that are not whole numbers in the
 * order they were written. Filtering this list for Escape thus gives `back` before `stopEdit`. The
 * guard turns the plain strings into ids without a cast.
 */
export const jobIds: readonly JobId[] = Object.keys(jobs).filter(isJobId);

/**
 * Falls back to the full label: `save` has no short one and gives "Save", while `addNew` gives
 * "New". The result is not unique, as the job `new` also gives "New", so it can't serve as a key.
 */
export function shortLabel(job: JobId): string {
  const { short, label } = jobTable[job];
  return short ?? label;
}

function isJobId(name: string): name is JobId {
  // Counts own names only; `in` would also accept inherited ones such as `toString`.
  return Object.hasOwn(jobs, name);
}

/**
 * For jobs with the same bindings on both platforms. The order of the arguments is kept, so the
 * first is the one shown: `save` passes F3 first. The physical keys may still differ, as `mod` is
 * read per platform: `KeyS` with `mod` is Ctrl+S on Windows and ⌘S on a Mac. Both lists are one
 * array, so a change to one would show in the other.
 */
function same(...bindings: KeyBinding[]): Pick<ShortcutJob, 'windows' | 'mac'> {
  return { windows: bindings, mac: bindings };
}

/**
 * Takes a physical code such as `KeyC`, not a character: "c" would be compared with `event.code`
 * and match nothing.
 */
function alt(code: string): KeyBinding {
  return { code, alt: true };
}

/**
 * `altShift('KeyM')` shows as "Alt+Shift+M", and as "⌥⇧M" on a Mac. It can reuse a letter that
 * `alt` has taken, because Shift is compared too: `KeyC` adds a charge with Alt and opens
 * `company` with Alt and Shift.
 */
function altShift(code: string): KeyBinding {
  return { code, alt: true, shift: true };
}
