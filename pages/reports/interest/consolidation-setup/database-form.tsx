/*
 * Shows the form that adds a linked company database or edits one already stored. The choice of
 * books can fill in the business name, and every edit goes through one `fields` state. Saving
 * either creates an entry or reads the stored one afresh and merges the typed changes into it.
 * Only after the call has succeeded are the fields emptied and the parent told through `onDone`.
 */
import {
  type CompanyBook,
  type CompanyDatabase,
  createCompanyDatabase,
  listCompanyDatabases,
  updateCompanyDatabase,
} from '@zarvo/native-contract/books/linked-companies/company-databases';
import { useState } from 'react';
import { Button } from '~/kit/fields/button';
import { SelectField } from '~/kit/fields/select';
import { TextField } from '~/kit/fields/text-field';
import { EntryForm, FieldRows } from '~/kit/form/entry-form';
import { callBooks } from '~/runtime/books/call-books';
import type { WithOwnChanges } from '~/runtime/books/own-changes';
import { companyBookOptions } from './book-options';

const BLANK = { path: '', entity: '', label: '' };

interface DatabaseFormProps {
  /** The database that is edited; null for a new one. */
  edited: CompanyDatabase | null;
  books: readonly CompanyBook[];
  isReading: boolean;
  onDone: () => void;
}

export function DatabaseForm({ edited, books, isReading, onDone }: DatabaseFormProps) {
  // React reads this starting value on the first render only, so a later change of `edited`
  // doesn't refill the fields unless the form is mounted anew.
  const [fields, setFields] = useState(edited ?? BLANK);
  const { path, entity, label } = fields;
  const chooseBooks = (chosen: string) => {
    const name = books.find(book => book.path === chosen)?.company_name ?? '';
    // A business name already typed is kept; the name from the books fills only an empty field.
    setFields({ ...fields, path: chosen, entity: entity || name });
  };
  const save = async (withOwnChanges: WithOwnChanges) => {
    // An edited entry puts its `id` into the state as well, so the three fields are picked out by
    // name.
    const typed = { path, entity, label };
    if (edited) {
      const { id } = edited;
      // Another change may have been stored since the form opened. The merge needs the newest, the
      // typed and the first values; an entry no longer listed falls back to the one opened.
      const newest = (await callBooks(listCompanyDatabases)).data.find(one => one.id === id) ?? edited;
      const body = withOwnChanges(fieldsOf(newest), typed, fieldsOf(edited));
      await callBooks(updateCompanyDatabase, { parameters: { id }, body });
    } else await callBooks(createCompanyDatabase, { body: typed });
    setFields(BLANK);
    onDone();
  };
  return (
    <EntryForm
      label="Company database"
      onSave={save}
      values={fields}
      saveLabel={edited ? 'Save database' : 'Add database'}
      startsOver
      actions={edited && <Button onClick={onDone}>Cancel</Button>}
    >
      <FieldRows>
        <SelectField
          label="Books"
          name="path"
          data-autofocus=""
          required
          value={path}
          options={[
            { value: '', label: isReading ? 'Reading the books…' : 'Choose…' },
            ...companyBookOptions(books, edited ?? BLANK),
          ]}
          onValueChange={chooseBooks}
        />
        <TextField
          label="Business"
          name="entity"
          required
          value={entity}
          onChange={({ target }) => setFields({ ...fields, entity: target.value })}
        />
        <TextField
          label="Label"
          name="label"
          value={label}
          onChange={({ target }) => setFields({ ...fields, label: target.value })}
        />
      </FieldRows>
    </EntryForm>
  );
}

function fieldsOf({ path, entity, label }: CompanyDatabase): typeof BLANK {
  return { path, entity, label };
}
