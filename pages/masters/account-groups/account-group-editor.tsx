import { useMutation, useQuery } from '@tanstack/react-query';
import { Link } from '@tanstack/react-router';
import {
  type AccountGroup,
  createAccountGroup,
  listAccountGroups,
  removeAccountGroup,
  updateAccountGroup,
} from '@zarvo/native-contract/books/account-groups/account-groups';
import { useMemo, useRef, useState } from 'react';
import { VirtualizedPicker } from '~/kit/choose/virtualized-picker';
import { ToolButton } from '~/kit/document/tool-button';
import { toolbarButtonClass } from '~/kit/document/toolbar-button';
import { Button } from '~/kit/fields/button';
import { ContextHelp } from '~/kit/fields/context-help';
import { focusAndSelect } from '~/kit/keyboard/page-elements';
import { useScreenKeys } from '~/kit/keyboard/screen-keys';
import { whenEditsMayGo } from '~/kit/question/unsaved-edits';
import { classNames } from '~/kit/theme/class-names';
import { errorMessage } from '~/runtime/books/api-error';
import { callBooks } from '~/runtime/books/call-books';
import type { WithOwnChanges } from '~/runtime/books/own-changes';
import { keyTexts } from '~/runtime/keyboard/key-text';
import { isReadOnlyRuntime } from '~/runtime/session/runtime-config';
import { useRuntime } from '~/runtime/session/runtime-provider';
import { accountGroupsQuery } from '../account-queries';
import styles from './account-groups.module.css';
import { GroupForm } from './group-form';
import { groupOptions, NEW_GROUP } from './model';

const ROW_PX = 36;
const NO_GROUPS: AccountGroup[] = [];

/** The groups that accounts are arranged under in the financial statements: a list beside a form. */
export function AccountGroupEditor({ beginsAtSearch }: { beginsAtSearch: boolean }) {
  const readOnly = isReadOnlyRuntime(useRuntime());
  const { data: groups = NO_GROUPS, error, isPending, refetch } = useQuery(accountGroupsQuery);
  const options = useMemo(() => groupOptions(groups), [groups]);
  const [edited, setEdited] = useState<AccountGroup | null>(null);
  /** Counts the openings: the same group opened again begins anew. */
  const [openings, setOpenings] = useState(0);
  const [status, setStatus] = useState('');
  const search = useRef<HTMLInputElement>(null);

  const close = () => {
    setEdited(null);
    if (search.current) focusAndSelect(search.current);
  };
  const write = useMutation({
    mutationFn: ({ run }: { run: () => Promise<unknown>; done: string }) => run(),
    onSuccess: (_, { done }) => {
      setStatus(done);
      close();
    },
  });
  const open = (group: AccountGroup) => {
    if (write.isPending) return;
    whenEditsMayGo(() => {
      setEdited(group);
      setOpenings(openings + 1);
      setStatus('');
    });
  };
  const add = () => open(NEW_GROUP);
  useScreenKeys({ new: readOnly ? undefined : { run: add, label: 'Add group', enabled: !write.isPending } });
  const save = async (typed: AccountGroup, opened: AccountGroup, withOwnChanges: WithOwnChanges) => {
    const run = async () => {
      const { id, ...body } = typed;
      if (!id) return callBooks(createAccountGroup, { body });
      const newest = (await callBooks(listAccountGroups)).data.find(group => group.id === id) ?? opened;
      const { id: _, ...changed } = withOwnChanges(newest, typed, opened);
      return callBooks(updateAccountGroup, { parameters: { id }, body: changed });
    };
    await write.mutateAsync({ run, done: `${typed.name} saved.` });
  };
  const remove = async ({ id, name }: AccountGroup) => {
    const run = () => callBooks(removeAccountGroup, { parameters: { id } });
    await write.mutateAsync({ run, done: `${name} deleted.` });
  };

  return (
    <div className={styles.screen}>
      <div className={styles.tools}>
        {!readOnly && <ToolButton job="new" label="Add group" disabled={write.isPending} onClick={add} />}
        <GroupedBalances className={toolbarButtonClass()}>Grouped balance sheet</GroupedBalances>
        <ContextHelp label="Account group help">
          <p>
            Groups arrange accounts in financial statements. Renaming a group also updates its assigned
            accounts. A group can be deleted only after those accounts are reassigned.
          </p>
          <p>
            Search by group name, type or schedule. Use the arrow keys to choose a row and Enter to open it.
            Save with {keyTexts('save').slice(0, 2).join(' or ')}.
          </p>
          <GroupedBalances>Review grouped balances</GroupedBalances>
        </ContextHelp>
        <span role="status">{status}</span>
      </div>
      <div className={classNames(styles.editor, edited && styles.withForm)}>
        <div>
          <VirtualizedPicker
            options={options}
            value={edited?.id ?? ''}
            onSelect={({ group }) => open(group)}
            searchInputRef={search}
            autoFocus={beginsAtSearch}
            aria-label="Search account groups"
            searchPlaceholder="Search group, type or schedule…"
            rowHeight={ROW_PX}
            loading={isPending}
            error={error && errorMessage(error)}
            emptyMessage={
              readOnly
                ? 'No matching account groups.'
                : 'No matching groups. Add a group or change the search.'
            }
            renderActions={() => (
              <div className={classNames(styles.row, styles.header)}>
                <span>Group</span>
                <span>Type</span>
                <span>Schedule</span>
              </div>
            )}
            renderOption={({ group, typeLabel }) => (
              <span className={styles.row}>
                <span>{group.name}</span>
                <span>{typeLabel}</span>
                <span>{group.schedule_number || '—'}</span>
              </span>
            )}
          />
          {error && <Button onClick={() => void refetch()}>Retry groups</Button>}
        </div>
        {edited && (
          <GroupForm
            key={openings}
            group={edited}
            readOnly={readOnly}
            busy={write.isPending}
            onSave={(typed, withOwnChanges) => save(typed, edited, withOwnChanges)}
            onDelete={remove}
            onCancel={() => whenEditsMayGo(close)}
          />
        )}
      </div>
    </div>
  );
}

function GroupedBalances({ className, children }: { className?: string; children: string }) {
  return (
    <Link
      to="/reports/financial-reports/balance-sheet-grouped"
      search={{ view: 'groups' }}
      className={className}
    >
      {children}
    </Link>
  );
}
