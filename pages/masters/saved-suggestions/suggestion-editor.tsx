/*
 * Edits one suggestion in local state and sends it to the books when the form saves. What is typed
 * stays apart from both the text as it was opened and the one the list holds by now, and saving
 * brings the three together. An id decides between update and create. The caller must mount a new
 * editor for another suggestion, as the state is filled only once.
 */
import {
  createReferenceOption,
  type ReferenceOption,
  updateReferenceOption,
} from '@zarvo/native-contract/books/company/reference-options';
import { useState } from 'react';
import { Button } from '~/kit/fields/button';
import { TextField } from '~/kit/fields/text-field';
import { EntryForm, FieldRows } from '~/kit/form/entry-form';
import { KeyHint } from '~/kit/keyboard/key-hint';
import { toast } from '~/kit/toast/toast';
import { callBooks } from '~/runtime/books/call-books';
import type { WithOwnChanges } from '~/runtime/books/own-changes';

/**
 * Limits what can be typed into either text field; the browser doesn't shorten a longer text that
 * is already saved.
 */
const LONGEST_TEXT = 1000;

interface SuggestionEditorProps {
  /** The text that is edited; a new one has no id. */
  suggestion: ReferenceOption;
  /** The saved text as the list has it by now: somebody else may have changed it. */
  newest: ReferenceOption | undefined;
  /** What the list is called, such as "Narrations". */
  listTitle: string;
  readOnly: boolean;
  onClose: () => void;
}

export function SuggestionEditor(props: SuggestionEditorProps) {
  const { suggestion: opened, newest = opened, listTitle, readOnly, onClose } = props;
  const [typed, setTyped] = useState(opened);
  // The order is kept as text beside the number in typed, so that a half-typed "2." isn't
  // rewritten under the cursor. An order of 0 starts out as an empty field.
  const [order, setOrder] = useState(opened.sort_order ? String(opened.sort_order) : '');
  const change = (part: Partial<ReferenceOption>) => setTyped(before => ({ ...before, ...part }));
  // A failed call throws before the toast and onClose, so the editor stays open with everything
  // that was typed.
  const save = async (withOwnChanges: WithOwnChanges) => {
    // The id is taken out of the body because an update carries it as a parameter and a create has
    // none.
    const { id, ...body } = withOwnChanges(newest, typed, opened);
    if (id) await callBooks(updateReferenceOption, { parameters: { id }, body });
    else await callBooks(createReferenceOption, { body });
    toast.success('Suggestion saved');
    onClose();
  };
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: Escape closes the editor from any of its fields.
    <div
      onKeyDown={event => {
        // An Escape that something inside has already handled doesn't close the editor too.
        if (event.key !== 'Escape' || event.defaultPrevented) return;
        event.preventDefault();
        // Keeps handlers further out from acting on the same Escape.
        event.stopPropagation();
        onClose();
      }}
    >
      <h2>
        {opened.id ? 'Edit suggestion' : 'New suggestion'} in {listTitle}
      </h2>
      <EntryForm
        label="Suggestion editor"
        readOnly={readOnly}
        onSave={save}
        values={[typed, order]}
        actions={
          <Button onClick={onClose}>
            {readOnly ? 'Back' : 'Cancel'} <KeyHint job="back" />
          </Button>
        }
      >
        <FieldRows>
          <TextField
            label={listTitle.replace(/s$/, '')}
            name="label"
            required
            maxLength={LONGEST_TEXT}
            data-autofocus=""
            value={typed.label}
            onChange={({ target }) => change({ label: target.value })}
          />
          <TextField
            label="Group"
            name="category"
            maxLength={LONGEST_TEXT}
            value={typed.category}
            onChange={({ target }) => change({ category: target.value })}
          />
          <TextField
            label="Order"
            name="sort_order"
            type="number"
            step="any"
            min={0}
            value={order}
            onChange={({ target }) => {
              setOrder(target.value);
              // "2.9" is saved as 2; an empty field gives 0, and so would text that is no number.
              change({ sort_order: Math.trunc(Number(target.value)) || 0 });
            }}
          />
        </FieldRows>
      </EntryForm>
    </div>
  );
}
