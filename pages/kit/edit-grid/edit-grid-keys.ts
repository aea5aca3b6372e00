import type { LegendKey } from '../legend/legend-items';

interface EditGridLegend {
  readOnly?: boolean;
  /** What Enter does to a cell. */
  change?: string;
  add?: string | undefined;
  remove?: string | undefined;
  reorder?: string | undefined;
  back?: string | undefined;
}

/** What the legend of a screen with an edit grid lists; a job without a text is left out. */
export function editGridKeys(texts: EditGridLegend = {}): LegendKey[] {
  const { readOnly = false, change = 'Change', add, remove, reorder, back } = texts;
  const leave: LegendKey = back ? ['back', back] : 'back';
  if (readOnly) return ['move', leave];
  return [
    'move',
    { job: 'open', label: change, when: ({ list, editing }) => list && !editing },
    { job: 'next', label: 'Keep', when: ({ list, editing }) => list && editing },
    ...(add ? [['new', add] as const] : []),
    ...(remove ? [['delete', remove] as const] : []),
    ...(reorder ? [['moveRow', reorder] as const] : []),
    'save',
    { job: 'stopEdit', label: 'Drop change', when: ({ list, editing }) => list && editing },
    leave,
  ];
}
