/*
 * Shows one kind of saved text as a searchable list and swaps it for an editor while a text is
 * open. The kind picks the query, its answer feeds the picker, and choosing or adding a text fills
 * the opened state, which decides between the two views. Closing the editor empties that state and
 * leaves the kind alone, so the same list comes back. In read-only use a text can still be opened,
 * but none added.
 */
import { useQuery } from '@tanstack/react-query';
import { Link } from '@tanstack/react-router';
import type { ReferenceOption } from '@zarvo/native-contract/books/company/reference-options';
import { useEffect, useMemo, useState } from 'react';
import { VirtualizedPicker } from '~/kit/choose/virtualized-picker';
import { ToolButton } from '~/kit/document/tool-button';
import { SelectField } from '~/kit/fields/select';
import { formatCount } from '~/kit/figures/formats';
import { focusedElement } from '~/kit/keyboard/focus-context';
import { useScreenKeys } from '~/kit/keyboard/screen-keys';
import { focusMainStart } from '~/kit/keyboard/screen-start';
import { KeyLegend } from '~/kit/legend/key-legend';
import { WorkbenchHeader } from '~/kit/screen/workbench-header';
import { errorMessage } from '~/runtime/books/api-error';
import { keyText } from '~/runtime/keyboard/key-text';
import { PageTitle } from '~/runtime/page-title';
import { isReadOnlyRuntime } from '~/runtime/session/runtime-config';
import { useRuntime } from '~/runtime/session/runtime-provider';
import {
  allReferenceOptionsQuery,
  type ReferenceOptionKind,
  referenceOptionKinds,
} from '../reference-options';
import styles from './screen.module.css';
import { SuggestionEditor } from './suggestion-editor';

const TITLE = 'Saved Suggestions';
/**
 * One shared array: a fresh [] as the default would differ on every render and make the memo below
 * run again for as long as no data is there.
 */
const NO_OPTIONS: readonly ReferenceOption[] = [];

/** The texts that fields offer while they are typed into: one list at a time, and one text of it in an editor. */
export function Screen() {
  const readOnly = isReadOnlyRuntime(useRuntime());
  const [kind, setKind] = useState<ReferenceOptionKind>('narration');
  // Stays the object that was chosen, even when a refetch brings a newer one into saved; the
  // editor is given both.
  const [opened, setOpened] = useState<ReferenceOption | null>(null);
  const { data: saved = NO_OPTIONS, error, isPending } = useQuery(allReferenceOptionsQuery(kind));
  // The group goes along as keywords, so "monthly" can find a text whose label lacks the word.
  const options = useMemo(
    () =>
      saved.map(suggestion => ({
        value: suggestion.id,
        label: suggestion.label,
        keywords: suggestion.category,
        suggestion,
      })),
    [saved],
  );
  const listTitle = referenceOptionKinds.find(({ value }) => value === kind)?.label ?? '';
  // The empty id makes the editor create a text instead of updating one, and the order of 0 shows
  // there as an empty field.
  const add = () => setOpened({ id: '', kind, label: '', category: '', sort_order: 0 });
  // Runs after the views have switched, and leaves the focus alone if something else already holds
  // it.
  useEffect(() => {
    // The editor has gone, and the focus with it.
    if (!opened && !focusedElement()) focusMainStart();
  }, [opened]);
  // Bound to nothing while the editor is open, since add would swap the opened text underneath
  // what is being typed.
  useScreenKeys({ new: readOnly || opened ? undefined : { run: add, label: 'Add' } });

  // The key on the picker mounts a new one for another kind, so no state of the old list carries
  // over. The count waits for a good answer, because the empty default would read as 0 saved.
  return (
    <>
      <PageTitle title={TITLE} />
      <WorkbenchHeader title={TITLE} help={<Help />} />
      <div className={styles.screen}>
        {opened ? (
          <SuggestionEditor
            suggestion={opened}
            newest={saved.find(({ id }) => id === opened.id)}
            listTitle={listTitle}
            readOnly={readOnly}
            onClose={() => setOpened(null)}
          />
        ) : (
          <>
            <div className={styles.bar}>
              <SelectField
                label="List"
                fieldWidth="18rem"
                data-autofocus=""
                options={referenceOptionKinds}
                value={kind}
                onValueChange={setKind}
              />
              {!isPending && !error && <span>{formatCount(saved.length)} saved</span>}
              {!readOnly && <ToolButton job="new" label="Add" onClick={add} />}
            </div>
            <VirtualizedPicker
              key={kind}
              preserveOrder
              autoFocus={false}
              options={options}
              onSelect={({ suggestion }) => setOpened(suggestion)}
              aria-label={`Search ${listTitle.toLowerCase()}`}
              searchPlaceholder={`Search ${listTitle.toLowerCase()}…`}
              loading={isPending}
              error={error && errorMessage(error)}
              emptyMessage={saved.length ? 'No saved suggestion matches.' : 'Nothing is saved yet.'}
              renderOption={({ suggestion: { label, category, sort_order } }) => (
                <span className={styles.row}>
                  <span>{label}</span>
                  <span className={styles.group}>{category}</span>
                  <span className={styles.order}>{sort_order || ''}</span>
                </span>
              )}
            />
          </>
        )}
      </div>
      <KeyLegend keys={['move', 'open', 'back']} />
    </>
  );
}

/**
 * Asks keyText for the key of the "new" job, the same job that the screen binds to add, so the
 * text names no key of its own.
 */
function Help() {
  return (
    <p>
      These lists are offered while typing narrations, technical names, varieties, subareas, transport names
      and salutations. Choosing one is optional; any text can still be typed. Enter opens a suggestion,{' '}
      {keyText('new')} adds one. <Link to="/settings">Settings</Link>
    </p>
  );
}
