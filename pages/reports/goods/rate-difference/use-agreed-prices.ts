import { type QueryKey, useQueryClient } from '@tanstack/react-query';
import {
  type RateDifferenceRow,
  saveAgreedPrices,
} from '@zarvo/native-contract/books/reports/goods/rate-difference';
import { counted } from '@zarvo/values/format';
import { useState } from 'react';
import { askQuestion } from '~/kit/question/question';
import { useUnsavedEdits } from '~/kit/question/unsaved-edits';
import { errorMessage } from '~/runtime/books/api-error';
import { callBooks } from '~/runtime/books/call-books';
import { agreedPriceChanges, type TypedPrices } from './model';

const NONE: TypedPrices = new Map();

/**
 * The prices that were typed and wait to be saved. `about` names the party that they belong to: another one has its
 * own.
 */
export function useAgreedPrices(about: string, rows: readonly RateDifferenceRow[], queryKey: QueryKey) {
  const queries = useQueryClient();
  const [prices, setPrices] = useState({ about, typed: NONE });
  const [said, setSaid] = useState({ about, message: '', isDone: false });
  const [saving, setSaving] = useState(false);
  const typed = prices.about === about ? prices.typed : NONE;
  useUnsavedEdits(typed.size > 0, { saving, choices: ['party', 'start_date', 'end_date'] });
  const say = (message: string, isDone = false) => setSaid({ about, message, isDone });
  return {
    typed,
    message: said.about === about ? said.message : '',
    /** The message tells of a success. */
    isDone: said.isDone,
    saving,
    say,
    keep: (id: string, price: number) => {
      const next = new Map(typed);
      // A price that the books have already needn't be saved. While a save is under way, the books are about to have
      // another one, so it's kept.
      if (!saving && rows.find(row => row.line_id === id)?.agreed_rate === price) next.delete(id);
      else next.set(id, price);
      setPrices({ about, typed: next });
      say('');
    },
    save: async () => {
      if (!typed.size || saving) return;
      const clears = [...typed.values()].some(price => price <= 0);
      if (clears && !(await askQuestion('Clear the actual price of the lines set to 0?', 'Clear'))) return;
      const body = { changes: agreedPriceChanges(rows, typed), confirm_nonpositive: clears };
      setSaving(true);
      try {
        await callBooks(saveAgreedPrices, { body });
        // The new answer is waited for: without it the old prices would come back.
        await queries.invalidateQueries({ queryKey }, { cancelRefetch: false });
        setPrices(now => (now.about === about ? { about, typed: typedSince(now.typed, typed) } : now));
        say(`${counted(typed.size, 'actual price')} saved.`, true);
      } catch (error) {
        say(errorMessage(error));
      }
      setSaving(false);
    },
  };
}

/** The prices that were typed while others were saved. */
function typedSince(now: TypedPrices, saved: TypedPrices): TypedPrices {
  return new Map([...now].filter(([id, price]) => saved.get(id) !== price));
}
