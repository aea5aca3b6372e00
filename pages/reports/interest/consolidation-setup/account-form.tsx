/*
 * Creates or edits a linked account: a name and, for each ticked database, the account that stands
 * for it there. The draft is held whole in one state, and each tick or choice replaces its list of
 * members. The select knows one text per database, so choiceOf and memberOf translate between that
 * text and a member. Saving an edit reads the newest list first and lays the user's changes over
 * it; a new account is sent as typed.
 */
import { useQuery } from '@tanstack/react-query';
import {
  type CompanyDatabase,
  listDatabaseAccounts,
} from '@zarvo/native-contract/books/linked-companies/company-databases';
import {
  type ConsolidatedAccount,
  type ConsolidatedMember,
  createConsolidatedAccount,
  listConsolidatedAccounts,
  updateConsolidatedAccount,
} from '@zarvo/native-contract/books/linked-companies/consolidated-accounts';
import { useState } from 'react';
import { SearchableSelect } from '~/kit/choose/searchable-select';
import { Button } from '~/kit/fields/button';
import { Checkbox } from '~/kit/fields/checkbox';
import { Field } from '~/kit/fields/field';
import { TextField } from '~/kit/fields/text-field';
import { EntryForm, FieldRows } from '~/kit/form/entry-form';
import { errorMessage } from '~/runtime/books/api-error';
import { booksQuery, callBooks } from '~/runtime/books/call-books';
import type { WithOwnChanges } from '~/runtime/books/own-changes';

type LinkedFields = Omit<ConsolidatedAccount, 'id'>;

const BLANK: LinkedFields = { name: '', members: [] };
/**
 * Stands in the select beside real account ids, so it must never equal one. It is turned into the
 * not_created flag before anything is sent.
 */
const NOT_CREATED = '__not_created';

interface AccountFormProps {
  /** The linked account that is edited; null for a new one. */
  edited: ConsolidatedAccount | null;
  databases: readonly CompanyDatabase[];
  onDone: () => void;
}

export function AccountForm({ edited, databases, onDone }: AccountFormProps) {
  // The entry is read only on the first render. To show another one the parent has to remount the
  // form, which it does with a key.
  const [account, setAccount] = useState<LinkedFields>(edited ?? BLANK);
  const { name } = account;
  // A database that was removed since it was ticked no longer counts.
  const members = account.members.filter(member => databases.some(({ id }) => id === member.database_id));
  const setMembers = (next: ConsolidatedMember[]) => setAccount({ ...account, members: next });
  // The database is taken out before it is added, so it can't be listed twice. Unticking forgets
  // the chosen account: ticking again starts with an empty choice.
  const tick = (database_id: string, isTicked: boolean) => {
    const others = members.filter(member => member.database_id !== database_id);
    setMembers(isTicked ? [...others, memberOf(database_id, '')] : others);
  };
  // A call that fails throws before the form is blanked and onDone runs, so what was typed stays.
  const save = async (withOwnChanges: WithOwnChanges) => {
    const typed = { name, members };
    if (edited) {
      const { id } = edited;
      // Read anew at the time of saving, since the entry may have changed after the form was
      // opened. If it is no longer in the list, the opened copy takes its place.
      const newest = (await callBooks(listConsolidatedAccounts)).data.find(one => one.id === id) ?? edited;
      const body = withOwnLinks(withOwnChanges, newest, typed, edited);
      await callBooks(updateConsolidatedAccount, { parameters: { id }, body });
    } else await callBooks(createConsolidatedAccount, { body: typed });
    // After an addition the parent's key stays the same and the form isn't remounted, so it has to
    // be emptied here for the next account.
    setAccount(BLANK);
    onDone();
  };
  return (
    <EntryForm
      label="Linked account"
      onSave={save}
      values={account}
      saveLabel={edited ? 'Save linked account' : 'Add linked account'}
      canSave={members.length > 0}
      startsOver
      actions={edited && <Button onClick={onDone}>Cancel</Button>}
    >
      <FieldRows>
        <TextField
          label="Name"
          name="name"
          data-autofocus=""
          required
          value={name}
          onChange={({ target }) => setAccount({ ...account, name: target.value })}
        />
      </FieldRows>
      {databases.map(({ id, label }) => {
        // Undefined means unticked. The found object is also what onChange compares by identity to
        // replace just this member.
        const member = members.find(({ database_id }) => database_id === id);
        return (
          <div key={id}>
            <Checkbox
              label={label}
              data-enter-advance=""
              checked={member !== undefined}
              onCheckedChange={on => tick(id, on)}
            />
            {member && (
              <MemberChoice
                label={`Account in ${label}`}
                member={member}
                onChange={changed => setMembers(members.map(one => (one === member ? changed : one)))}
              />
            )}
          </div>
        );
      })}
    </EntryForm>
  );
}

interface MemberChoiceProps {
  label: string;
  member: ConsolidatedMember;
  onChange: (member: ConsolidatedMember) => void;
}

/**
 * Stands only under a ticked database, so this form asks for the accounts of a database only once
 * it is ticked.
 */
function MemberChoice({ label, member, onChange }: MemberChoiceProps) {
  const { database_id: id } = member;
  const { data, isPending, error } = useQuery(booksQuery(listDatabaseAccounts, { parameters: { id } }));
  const accounts = data?.data ?? [];
  return (
    <Field label={label} name={`account.${id}`}>
      <SearchableSelect
        required
        placeholder="Select account"
        searchPlaceholder="Search accounts"
        value={choiceOf(member)}
        options={[
          { value: NOT_CREATED, label: 'Account not yet created' },
          ...accounts.map(one => ({ value: one.id, label: one.name, description: one.type })),
        ]}
        loading={isPending}
        error={error && errorMessage(error)}
        onValueChange={chosen => onChange(memberOf(id, chosen))}
      />
    </Field>
  );
}

/**
 * The newest links with the user's changes laid over them. Each database counts by itself: somebody else may have
 * chosen the account in another one.
 */
function withOwnLinks(
  withOwnChanges: WithOwnChanges,
  newest: LinkedFields,
  typed: LinkedFields,
  opened: LinkedFields,
): LinkedFields {
  // A database that was only in the opened links is gone from both the newest and the typed ones,
  // so it needs no place here.
  const ids = new Set([...newest.members, ...typed.members].map(member => member.database_id));
  // Gives all three versions the same keys, with an empty text where a database isn't linked. A
  // removed link then shows as a changed value and not as a missing key.
  const byDatabase = ({ name, members }: LinkedFields) => {
    const chosen = (id: string) => choiceOf(members.find(member => member.database_id === id));
    return { name, account: Object.fromEntries([...ids].map(id => [id, chosen(id)])) };
  };
  // If shop was opened with ravi, somebody else added branch with r2 and the user changed only the
  // name, the result has the new name and both links.
  const { name, account } = withOwnChanges(byDatabase(newest), byDatabase(typed), byDatabase(opened));
  // Empty choices are databases without a link, and they leave the list here.
  const linked = Object.entries(account).filter(([, chosen]) => chosen);
  return { name, members: linked.map(([id, chosen]) => memberOf(id, chosen)) };
}

/** The chosen account of a database; empty where none is chosen. */
function choiceOf(member: ConsolidatedMember | undefined): string {
  return member?.not_created ? NOT_CREATED : (member?.account_id ?? '');
}

/**
 * The reverse of choiceOf: 'ravi' gives that account_id with the flag off, the marker gives an
 * empty account_id with the flag on.
 */
function memberOf(database_id: string, chosen: string): ConsolidatedMember {
  const not_created = chosen === NOT_CREATED;
  return { database_id, account_id: not_created ? '' : chosen, not_created };
}
