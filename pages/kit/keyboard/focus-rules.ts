import { type JobId, jobTable } from '~/runtime/keyboard/shortcut-table';
import type { FocusContext } from './focus-context';

/** Whether a key applies where the focus is now. */
export type FocusRule = (context: FocusContext) => boolean;

/** Rules for screens to give as `when`. */
export const focusWhen = {
  list: context => context.list,
  anywhere: () => true,
  focused: context => context.element !== null,
  outsideFields: context => !context.field,
  outsideForm: context => !context.field && !context.list,
  heading: context => context.element?.hasAttribute('data-page-heading') ?? false,
  filters: context => context.inFilters,
  intoList: context => context.inFilters && context.lists > 0,
  inLine: context => Boolean(context.element?.closest('[data-line]')),
  offBlankLine: context => !context.element?.closest('[data-line][data-blank]'),
} satisfies Record<string, FocusRule>;

const rowInList: FocusRule = context => context.list && context.rows !== 0;
const loaded: FocusRule = context => !context.loading;

const DEFAULT_RULES: { readonly [Job in JobId]?: FocusRule } = {
  next: context => context.field || (context.element?.hasAttribute('data-enter-advance') ?? false),
  move: context => (context.list || context.field) && !context.editing,
  edit: context => context.text && !context.editing,
  // Escape ends no editing in a text of several lines: it would select all of the text, and the next key would wipe it.
  stopEdit: context => context.editing && !context.element?.matches('textarea'),
  list: context => context.picker,
  open: rowInList,
  jump: rowInList,
  mark: rowInList,
  markAll: context => context.rows !== 0,
  print: loaded,
  export: loaded,
  delete: context => context.deletable,
  moveRow: context => context.list && !context.editing,
  focusFilters: context => !context.inFilters,
  focusList: context => !context.list || context.lists > 1,
};

/** The rule of a job whose screen or legend gives none; `bound` tells that a screen runs the job itself. */
export function defaultWhen(job: JobId, bound: boolean): FocusRule {
  if (job === 'back') return context => !context.editing && (bound || context.element !== null);
  const rule = DEFAULT_RULES[job] ?? focusWhen.anywhere;
  if (bound || job === 'delete' || jobTable[job].group !== 'actions') return rule;
  // An action that no screen runs is run by a list, so its key applies there.
  return context => context.list && !context.editing && rule(context);
}
