import { type RefObject, useEffect, useRef } from 'react';
import { registerListState } from '../keyboard/list-states';
import { filterFields, mainContent } from '../keyboard/page-elements';
import { registerScreenKeys } from '../keyboard/screen-key-registry';
import { useFullScreen } from './full-screen';

/**
 * "rest": the first rows are there, and more will come. "soon": the answer is there, and within a moment the list shows
 * what the newest choices leave of it.
 */
export type ListLoading = boolean | 'rest' | 'soon';

/** What every grid tells the keyboard and its legend: its keys, its rows and whether it is loading. */
export function useListRegistration(
  element: RefObject<HTMLElement | null>,
  rows: number,
  loading: ListLoading,
): void {
  const fullScreen = useFullScreen(element);
  useEffect(() => {
    const main = mainContent();
    const filtered = main !== null && filterFields(main).length > 0;
    return registerScreenKeys([
      ...(filtered ? [{ job: 'focusFilters' } as const] : []),
      { job: 'focusList' },
    ]);
  }, []);
  useEffect(
    () =>
      registerScreenKeys([{ job: 'fullScreen', label: fullScreen ? 'Leave full screen' : 'Full screen' }]),
    [fullScreen],
  );

  const token = useRef({});
  useEffect(() => {
    const isSoon = loading === 'soon';
    registerListState(token.current, { rows, loading: Boolean(loading) && !isSoon, isSoon });
  }, [rows, loading]);
  useEffect(() => {
    const { current } = token;
    return () => registerListState(current, null);
  }, []);
}
