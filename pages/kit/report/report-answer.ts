import { keepPreviousData, type QueryKey, skipToken, useQuery, useQueryClient } from '@tanstack/react-query';
import { addDays } from '@zarvo/values/calendar-date';
import { isRecord } from '@zarvo/values/record';
import { useState } from 'react';
import type { AskingQuery } from '~/runtime/books/last-answer';
import { useCompanyInfo } from '~/runtime/company/company-info';

/** What a report's screen says of its answer; all of it goes to the shell as it is. */
export interface AnswerState {
  loading: boolean;
  /** The answer that is shown is being asked for again. */
  updating: boolean;
  error: Error | null;
  retry: () => void;
}

interface AnswerQuery<Answer> {
  queryKey: QueryKey;
  queryFn: (query?: AskingQuery) => Promise<Answer>;
}

/**
 * Asks for a report, `booksQuery(…)`, as soon as its choices are complete. While changed ones load, the last
 * answer stays on the screen.
 */
export function useReportAnswer<Answer>(
  query: AnswerQuery<Answer>,
  ready: boolean,
): { answer: Answer | undefined; state: AnswerState } {
  useAskedEarly(query, ready);
  const { data, error, isPending, isPlaceholderData, isFetching, refetch } = useQuery({
    ...query,
    enabled: ready,
    placeholderData: keepPreviousData,
  });
  // The choices of a report begin with the company's year: without it they never get complete.
  const company = useCompanyInfo();
  const missing = ready ? null : company.error;
  const loading = !missing && (isPending || isPlaceholderData);
  return {
    answer: data,
    state: {
      loading,
      updating: isFetching && !loading,
      error: missing ?? error,
      retry: () => void (missing ? company.refetch() : refetch()),
    },
  };
}

/**
 * The state of a report about one thing out of a list. Before that is chosen nothing is waited for, but a list that
 * couldn't be read is told.
 */
export function stateWithChoice(
  state: AnswerState,
  chosen: string,
  { error, refetch }: { error: Error | null; refetch: () => unknown },
): AnswerState {
  if (chosen) return state;
  return { ...state, loading: false, ...(!state.error && { error, retry: () => void refetch() }) };
}

/** Asks while a screen is first drawn, which takes longer than most answers; `useQuery` alone asks only after that. */
function useAskedEarly(query: AnswerQuery<unknown> | undefined, ready: boolean): void {
  const client = useQueryClient();
  if (!ready || !query) return;
  const state = client.getQueryState(query.queryKey);
  // A question that was drawn before it was ready is known already, but nobody has asked it.
  const isNew = !state || (state.status === 'pending' && state.fetchStatus === 'idle');
  if (isNew) client.query(query).catch(() => undefined);
}

/** "rest": the first rows are there; counts, sums and paper wait for the others. */
type BegunState = Omit<AnswerState, 'loading'> & { loading: boolean | 'rest' };

/**
 * As `useReportAnswer`, for a report that can be long: `beginning` asks for so few days of it that its first rows are
 * there at once. They stand on the screen until the whole is there.
 */
export function useLongReportAnswer<Answer>(
  whole: AnswerQuery<Answer>,
  ready: boolean,
  beginning: AnswerQuery<Answer> | undefined,
): { answer: Answer | undefined; state: BegunState } {
  const isKnown = useQueryClient().getQueryData(whole.queryKey) !== undefined;
  const begins = ready && !isKnown && beginning !== undefined;
  // It leaves before the whole, and the engine works on both side by side.
  useAskedEarly(beginning, begins);
  const first = useQuery({
    queryKey: beginning?.queryKey ?? ['no beginning'],
    queryFn: beginning?.queryFn ?? skipToken,
    enabled: begins,
    retry: false,
  });
  const { answer, state } = useReportAnswer(whole, ready);
  const begun = begins && state.loading ? first.data : undefined;
  return begun === undefined ? { answer, state } : { answer: begun, state: { ...state, loading: 'rest' } };
}

const FIRST_DAYS = 7;

/**
 * The last day that `beginning` asks for. There is none for a short period, and none for whoever comes back to the line
 * `at`, which may stand anywhere.
 */
export function useFirstDays(at: string, { start, end }: { start: string; end: string }): string | undefined {
  const [beginsAtTop] = useState(!at);
  if (!start || !beginsAtTop) return undefined;
  const last = addDays(start, FIRST_DAYS - 1);
  return last < end ? last : undefined;
}

/** As `useFirstDays`, for a list that begins with its newest lines: the first day that `beginning` asks for. */
export function useLastDays(at: string, { start, end }: { start: string; end: string }): string | undefined {
  const [beginsAtTop] = useState(!at);
  if (!end || !beginsAtTop) return undefined;
  const first = addDays(end, 1 - FIRST_DAYS);
  return first > start ? first : undefined;
}

export interface ShownQuery<Shown> {
  queryKey: readonly unknown[];
  queryFn: (query?: AskingQuery) => Promise<Shown>;
}

const shownAnswers = new WeakMap<object, unknown>();

/**
 * Keeps an answer as its report shows it, in place of the engine's own: what is typed into Find then goes through the
 * same lines each time. Each endpoint is shown in one way.
 */
export function shownQuery<Answer, Shown>(
  { queryKey, queryFn }: ShownQuery<Answer>,
  show: (answer: Answer) => Shown,
): ShownQuery<Shown> {
  return {
    queryKey: [...queryKey, 'shown'],
    queryFn: async query => {
      const answer = await queryFn(query);
      // The engine's answer stays the same object as long as it hasn't changed.
      const known = isRecord(answer) && shownAnswers.get(answer);
      if (known) return known as Shown;
      const shown = show(answer);
      if (isRecord(answer)) shownAnswers.set(answer, shown);
      return shown;
    },
  };
}
