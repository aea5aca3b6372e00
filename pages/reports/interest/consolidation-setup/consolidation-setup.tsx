/*
 * Shows two lists, the company databases and the linked accounts, each with a form below it that
 * adds an entry or edits the one picked from the list. The picked entry is held here; null means
 * that the form is for a new one. The databases also feed the account form, where they are the
 * boxes to tick. The key of each form is the id of its entry, so picking another one remounts the
 * form with fresh fields.
 */
import { useMutation, useQuery } from '@tanstack/react-query';
import {
  type CompanyBook,
  type CompanyDatabase,
  deleteCompanyDatabase,
  listCompanyBooks,
  listCompanyDatabases,
} from '@zarvo/native-contract/books/linked-companies/company-databases';
import {
  type ConsolidatedAccount,
  deleteConsolidatedAccount,
  listConsolidatedAccounts,
} from '@zarvo/native-contract/books/linked-companies/consolidated-accounts';
import { counted, formatDate } from '@zarvo/values/format';
import { type ReactNode, useEffect, useState } from 'react';
import { Button } from '~/kit/fields/button';
import { focusedElement } from '~/kit/keyboard/focus-context';
import { focusMainStart } from '~/kit/keyboard/screen-start';
import { errorMessage } from '~/runtime/books/api-error';
import { booksChange, booksQuery } from '~/runtime/books/call-books';
import { AccountForm } from './account-form';
import styles from './consolidation-setup.module.css';
import { DatabaseForm } from './database-form';

/**
 * Shared empty lists keep the props of the forms the same between renders while nothing has been
 * read.
 */
const NO_DATABASES: CompanyDatabase[] = [];
const NO_BOOKS: CompanyBook[] = [];
const NO_ACCOUNTS: ConsolidatedAccount[] = [];

/** The panel that tells which books are read together, and which account is which in them. */
export function ConsolidationSetup() {
  const databases = useQuery(booksQuery(listCompanyDatabases));
  const books = useQuery(booksQuery(listCompanyBooks));
  const accounts = useQuery(booksQuery(listConsolidatedAccounts));
  const removeDatabase = useMutation(booksChange(deleteCompanyDatabase));
  const removeAccount = useMutation(booksChange(deleteConsolidatedAccount));
  // A copy of the entry as it was when Edit was pressed. The form takes it as the opened state,
  // against which the user's own changes are told apart.
  const [database, setDatabase] = useState<CompanyDatabase | null>(null);
  const [account, setAccount] = useState<ConsolidatedAccount | null>(null);
  // The empty dependency list keeps the cleanup for the moment the panel goes. If something else
  // has the focus by then, it is left there.
  useEffect(
    () => () => {
      // With the first linked account the panel closes by itself, and the focus goes to the statement.
      if (!focusedElement()) focusMainStart();
    },
    [],
  );
  // Gathered so that the alerts at the end can go through them all. The names become the keys, and
  // two failures at once give two alerts.
  const asked = { databases, books, accounts, removeDatabase, removeAccount };

  return (
    <section aria-label="Company databases and linked accounts" className={styles.setup}>
      <div className={styles.part}>
        <h2>Company databases</h2>
        <ul className={styles.list}>
          {(databases.data?.data ?? NO_DATABASES).map(one => (
            <SetupRow
              key={one.id}
              name={one.label}
              about={`${one.entity} · ${formatDate(one.start_date)} to ${formatDate(one.end_date)}`}
              error={one.error}
              onEdit={() => setDatabase(one)}
              onRemove={() => {
                // Not awaited: the form is reset at once, and a failed removal shows as an alert
                // below.
                removeDatabase.mutate({ parameters: { id: one.id } });
                // An entry that is being removed must not stay open in the form, where a save
                // would still go to its id. Another entry that is being edited stays open.
                if (database?.id === one.id) setDatabase(null);
              }}
            />
          ))}
        </ul>
        <DatabaseForm
          key={database?.id ?? ''}
          edited={database}
          books={books.data?.data ?? NO_BOOKS}
          isReading={books.isPending}
          onDone={() => setDatabase(null)}
        />
      </div>
      <div className={styles.part}>
        <h2>Linked accounts</h2>
        <ul className={styles.list}>
          {(accounts.data?.data ?? NO_ACCOUNTS).map(one => (
            <SetupRow
              key={one.id}
              name={one.name}
              about={counted(one.members.length, 'database')}
              onEdit={() => setAccount(one)}
              onRemove={() => {
                removeAccount.mutate({ parameters: { id: one.id } });
                // The same rule as for the databases: only the form of the removed account is
                // reset.
                if (account?.id === one.id) setAccount(null);
              }}
            />
          ))}
        </ul>
        <AccountForm
          key={account?.id ?? ''}
          edited={account}
          databases={databases.data?.data ?? NO_DATABASES}
          onDone={() => setAccount(null)}
        />
      </div>
      {Object.entries(asked).map(
        ([name, { error }]) =>
          error && (
            <p key={name} role="alert" className={styles.failure}>
              {errorMessage(error)}
            </p>
          ),
      )}
    </section>
  );
}

/**
 * Only the databases pass an error, which tells of trouble with that one entry; failed calls are
 * shown at the end of the panel instead.
 */
interface SetupRowProps {
  name: string;
  about: ReactNode;
  error?: string;
  onEdit: () => void;
  onRemove: () => void;
}

/**
 * The visible words Edit and Remove are the same in each row, so the labels add the name to tell
 * the buttons apart, as in "Edit Ravi".
 */
function SetupRow({ name, about, error, onEdit, onRemove }: SetupRowProps) {
  return (
    <li>
      <div className={styles.about}>
        {name}
        <small>{about}</small>
        {error && <small className={styles.error}>{error}</small>}
      </div>
      <Button size="small" aria-label={`Edit ${name}`} onClick={onEdit}>
        Edit
      </Button>
      <Button size="small" aria-label={`Remove ${name}`} onClick={onRemove}>
        Remove
      </Button>
    </li>
  );
}
