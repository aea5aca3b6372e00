import type { ReactNode, RefObject } from 'react';
import type { PickOption } from './fuzzy-search';

export interface VirtualizedPickerProps<Option extends PickOption = PickOption> {
  options: readonly Option[];
  onSelect: (option: Option) => void;
  value?: string | undefined;
  /** The chosen values; when given, several can be chosen. */
  selectedValues?: readonly string[] | undefined;
  /** Shows matches in the order of the options, not the best first. */
  preserveOrder?: boolean | undefined;
  /** Controls over the list, for the shown matches. */
  renderActions?: ((matches: readonly Option[]) => ReactNode) | undefined;
  searchInputRef?: RefObject<HTMLInputElement | null> | undefined;
  searchInputId?: string | undefined;
  autoFocus?: boolean | undefined;
  searchPlaceholder?: string | undefined;
  initialQuery?: string | undefined;
  loading?: boolean | undefined;
  disabled?: boolean | undefined;
  /** Why the options could not be loaded. */
  error?: string | null | undefined;
  emptyMessage?: string | undefined;
  renderOption?: ((option: Option) => ReactNode) | undefined;
  /** In pixels at the normal text size. */
  rowHeight?: number | undefined;
  maxListHeight?: number | undefined;
  'aria-label'?: string | undefined;
}
