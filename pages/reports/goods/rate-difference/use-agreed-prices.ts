import { type QueryKey, useQueryClient } from '@tanstack/react-query';
import {
  type RateDifferenceRow,
  saveAgreedPrices,
} from '@zarvo/native-contract/books/reports/goods/rate-difference';
import { useState } from 'react';
import { askQuestion } from '~/entry/question';
import { errorMessage } from '~/runtime/books/api-error';
import { callBooks } from '~/runtime/books/call-books';
import { agreedPriceChanges, type TypedPrices } from './model';

const NONE: TypedPrices = new Map();

/** The prices that were typed and wait to be saved. `about` is what they belong to: another party has its own. */
export function useAgreedPrices(about: string, rows: readonly RateDifferenceRow[], queryKey: QueryKey) {
  const queries = useQueryClient();
  const [state, setState] = useState({ about, typed: NONE, message: '' });
  const [saving, setSaving] = useState(false);
  const { typed, message } = state.about === about ? state : { typed: NONE, message: '' };
  const say = (sentence: string) => setState({ about, typed, message: sentence });
  return {
    typed,
    message,
    saving,
    say,
    /** The price that the books have already is none to be saved. */
    keep: (id: string, price: number) => {
      const next = new Map(typed);
      if (rows.find(row => row.line_id === id)?.agreed_rate === price) next.delete(id);
      else next.set(id, price);
      setState({ about, typed: next, message: '' });
    },
    save: async () => {
      if (!typed.size || saving) return;
      const clears = [...typed.values()].some(price => price <= 0);
      if (clears && !(await askQuestion('Clear the actual price of the lines set to 0?', 'Clear'))) return;
      const body = { changes: agreedPriceChanges(rows, typed), confirm_nonpositive: clears };
      setSaving(true);
      try {
        await callBooks(saveAgreedPrices, { body });
        // Until the new answer is there, the old prices would come back.
        await queries.invalidateQueries({ queryKey }, { cancelRefetch: false });
        setState({ about, typed: NONE, message: `${typed.size} actual prices saved.` });
      } catch (error) {
        say(errorMessage(error));
      }
      setSaving(false);
    },
  };
}
