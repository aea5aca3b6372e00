import type { KeyboardEvent, ReactNode, RefObject } from 'react';
import type { PickOption } from './fuzzy-search';

export interface VirtualizedPickerProps<Option extends PickOption = PickOption> {
  options: readonly Option[];
  /** `byKey` tells that Enter has chosen the option, and that the focus may go on to the next field. */
  onSelect: (option: Option, byKey: boolean) => void;
  /**
   * Called for the keys that lead on from the field: Tab and those that save. The option is what the typed name means;
   * it is missing where nothing was typed. With a name that nobody has, these keys lead nowhere.
   */
  onLeave?: ((press: KeyboardEvent, option: Option | undefined) => void) | undefined;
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
  /** The height of a row in pixels at the normal text size. */
  rowHeight?: number | undefined;
  maxListHeight?: number | undefined;
  'aria-label'?: string | undefined;
}
