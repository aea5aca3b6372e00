/*
 * Keeps a closing stock at hand for the statements of one day and offers to take it into the next
 * year. The amount comes from three places: the page address, the amount already taken over in the
 * books, and the one kept in the tab's session storage. An effect copies the address into the
 * storage, and onDay chooses among the three when a statement gets a new day. The caller should
 * wait for isReady before it calls onDay, as the taken amount is unknown until then.
 */
import { useMutation, useQuery } from '@tanstack/react-query';
import {
  previewTakenStock,
  readTakenStock,
  takeStock,
} from '@zarvo/native-contract/books/next-year/taken-stock';
import { readJson } from '@zarvo/values/read-json';
import { isRecord } from '@zarvo/values/record';
import { useEffect, useRef } from 'react';
import { toolbarButtonClass } from '~/kit/document/toolbar-button';
import { formatBalance, formatFixedAmount } from '~/kit/figures/formats';
import { focusedElement } from '~/kit/keyboard/focus-context';
import { focusAndSelect } from '~/kit/keyboard/page-elements';
import { askQuestion } from '~/kit/question/question';
import { ErrorLine } from '~/kit/screen/error-line';
import { booksQuery, callBooks } from '~/runtime/books/call-books';
import { isReadOnlyRuntime } from '~/runtime/session/runtime-config';
import { useRuntime } from '~/runtime/session/runtime-provider';
import { readStoredText, writeStoredText } from '~/runtime/stored-text';

interface StatementStock {
  as_on_date: string | undefined;
  closing_stock: number | undefined;
}

/**
 * The closing stock that somebody has counted: the other statements of its day begin with it, and the next year takes
 * it over once the user says so.
 */
export function useCountedStock({ as_on_date, closing_stock }: StatementStock, fieldId: string) {
  const runtime = useRuntime();
  const { ledgerId = '' } = runtime;
  const answer = useQuery(booksQuery(readTakenStock));
  const { day = '', next_year = '', amount = null } = answer.data?.data ?? {};
  const taken = amount ?? undefined;
  // A statement opened without a day leaves the kept amount alone, so onDay can still find it when
  // the day is set.
  useEffect(() => {
    if (as_on_date) keepTyped({ ledgerId, day: as_on_date, amount: closing_stock });
  }, [ledgerId, as_on_date, closing_stock]);

  const button = useRef<HTMLButtonElement>(null);
  const take = useMutation({
    mutationFn: async () => {
      // The preview supplies the openings for the question; takeStock is called after the user has
      // agreed.
      const { data: openings } = await callBooks(previewTakenStock, { query: { closing_stock } });
      const changes = openings.map(({ name, amount }) => `"${name}" with ${formatBalance(amount)}`);
      const stock = closing_stock === undefined ? 'the stock valuation' : formatFixedAmount(closing_stock);
      const question = `Take ${stock} to ${next_year}? It then opens ${changes.join(' and ')}.`;
      if (!(await askQuestion(question, 'Take over'))) return;
      await callBooks(takeStock, { body: { closing_stock } });
      // The button has nothing left to do, and loses the focus.
      const [field, focused] = [document.getElementById(fieldId), focusedElement()];
      if (field && (!focused || focused === button.current)) focusAndSelect(field);
    },
  });
  const isOffered = next_year !== '' && as_on_date === day && !isReadOnlyRuntime(runtime);
  return {
    isReady: answer.isFetched,
    /** What a statement has once it is as on another day, or is opened without any. */
    onDay(date: string): number | undefined {
      // An amount that merely equals the taken one belongs to its day and doesn't move along. With
      // 30,000 taken for 2027-03-31, changing to another day drops it, while a differing 31,000 is
      // carried over.
      const own = as_on_date === day && closing_stock === taken ? undefined : closing_stock;
      return own ?? (date === day ? taken : undefined) ?? typedOn(ledgerId, date);
    },
    // It stands there before anything is typed, so that nothing moves.
    action: isOffered && (
      <button
        ref={button}
        type="button"
        className={toolbarButtonClass()}
        disabled={closing_stock === taken}
        title={`The closing stock of these statements becomes the opening stock of ${next_year}.`}
        onClick={() => take.mutate()}
      >
        Take closing stock to {next_year}
      </button>
    ),
    trouble: <ErrorLine error={take.error} />,
  };
}

interface TypedStock {
  ledgerId: string;
  day: string;
  amount: number | undefined;
}

// The tab keeps the one that was typed last.
const KEY = 'zarvo.typed-closing-stock';

function keepTyped(typed: TypedStock): void {
  // Without an amount, the kept one is removed if it belongs to this ledger and day. Looking at
  // another day doesn't wipe it.
  if (typed.amount !== undefined) writeStoredText(KEY, JSON.stringify(typed), 'sessionStorage');
  else if (typedOn(typed.ledgerId, typed.day) !== undefined) writeStoredText(KEY, null, 'sessionStorage');
}

function typedOn(ledgerId: string, day: string): number | undefined {
  const typed = readJson(readStoredText(KEY, 'sessionStorage') ?? '');
  // An amount typed in another ledger or for another day must not slip into this statement.
  if (!isRecord(typed) || typed.ledgerId !== ledgerId || typed.day !== day) return undefined;
  return typeof typed.amount === 'number' ? typed.amount : undefined;
}
