/*
 * Draws the grid's icons, each as a single path inside the shared `Icon`. The coordinates all keep
 * between 2.5 and 13.5 both ways, so the icons match in size.
 */
import { Icon } from '../fields/icons';

export const ColumnsIcon = () => (
  <Icon>
    <path d="M2.5 3h11v10h-11zM6.25 3v10M9.75 3v10" />
  </Icon>
);

export const SortIcon = () => (
  <Icon>
    <path d="M5 3v10M2.5 10.5 5 13l2.5-2.5M11 13V3M8.5 5.5 11 3l2.5 2.5" />
  </Icon>
);

export const ListIcon = () => (
  <Icon>
    <path d="M2.5 4h11M2.5 8h11M2.5 12h11" />
  </Icon>
);

export const CardsIcon = () => (
  <Icon>
    <path d="M2.5 2.5h11v4.5h-11zM2.5 9h11v4.5h-11z" />
  </Icon>
);

export const TableIcon = () => (
  <Icon>
    <path d="M2.5 3h11v10h-11zM2.5 6.25h11M2.5 9.75h11M7 3v10" />
  </Icon>
);
