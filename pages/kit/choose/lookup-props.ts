import type { ComponentProps } from 'react';
import type { PickOption } from './fuzzy-search';
import type { LookupColumn } from './lookup-rows';

type InputProps = Omit<ComponentProps<'input'>, 'ref' | 'value' | 'onSelect' | 'onChange'>;

export interface LookupProps<Option extends PickOption = PickOption> extends InputProps {
  options: readonly Option[];
  /** The chosen option's value; empty for none. */
  value: string;
  /** Shown while the user isn't typing: the chosen option's label, or a typed name that was kept. */
  label: string;
  onSelect: (option: Option) => void;
  /** Accepts a typed name that isn't in the list. */
  onFreeText?: ((text: string) => void) | undefined;
  /** Enter takes the best match even where a typed name may be kept. */
  suggestBest?: boolean | undefined;
  columns: readonly LookupColumn<Option>[];
  /** The panel's width in pixels at the normal text size. */
  panelWidth?: number | undefined;
  loading?: boolean | undefined;
  /** Entry can't go on without a choice: the list opens as soon as Enter reaches the empty field. */
  mustChoose?: boolean | undefined;
  /** Each choice is one more of several: the next is made in the same field. */
  collects?: boolean | undefined;
  /** Erasing the name clears the choice. */
  onClear?: (() => void) | undefined;
  /** What the full list is called. With this name it opens only when it is asked for. */
  listOnRequest?: string | undefined;
  /** Called when the list opens or a search finds nothing: the options may be out of date. */
  onRefresh?: ((reason: 'open' | 'miss') => void) | undefined;
  /** Adds a new record from the typed name. */
  onAddNew?: ((text: string) => void) | undefined;
  addNewLabel?: string | undefined;
  /** Says where a record stands that this list leaves out and that has the typed name; empty where there is none. */
  elsewhere?: ((typed: string) => string) | undefined;
  /** Where else a missing record is added: "Head of Accounts (menu 2 A)". */
  addedIn?: string | undefined;
}
