/*
 * Lists an item's stock transfers and lets the user add, change and delete them. `StockTransfers`
 * loads the rows and gives `EntryRegister` both the list and the work that can be done on it.
 * `TransferFields` draws the form of one transfer without state of its own: what is typed goes up
 * through `onChange` as a partial transfer. On saving, the transfer is checked before the books
 * are called.
 */
import { useQuery } from '@tanstack/react-query';
import { datedAheadDoubt } from '@zarvo/bill-model/bill-dates';
import {
  createStockTransfer,
  type Godown,
  listStockTransfers,
  removeStockTransfer,
  type StockTransfer,
  updateStockTransfer,
} from '@zarvo/native-contract/books/stock-pools/stock-pools';
import { formatDate } from '@zarvo/values/format';
import { useMemo } from 'react';
import { DateInput } from '~/kit/fields/date-input/date-input';
import { Field } from '~/kit/fields/field';
import { SelectField } from '~/kit/fields/select';
import { TextField } from '~/kit/fields/text-field';
import { formatReportQuantity } from '~/kit/figures/formats';
import { doubtProps } from '~/kit/form/doubts';
import { useAddHint } from '~/kit/keyboard/key-hint';
import { summedView } from '~/kit/report/column-sums';
import { useReportAnswer } from '~/kit/report/report-answer';
import { booksQuery, callBooks } from '~/runtime/books/call-books';
import { isReadOnlyRuntime } from '~/runtime/session/runtime-config';
import { useRuntime } from '~/runtime/session/runtime-provider';
import { workingDate } from '~/runtime/working-date';
import { EntryRegister, type EntryWork } from '../entry-register';
import { godownsQuery } from '../godown-names';
import { QuantityField } from '../quantity-field';
import { transferColumns } from './columns';
import { blankTransfer, godownChoices, poolChannelOptions, transferProblem } from './model';
import type { PoolViewProps } from './pool-choices';
import { chooseItemText, poolList } from './pool-frame';

/**
 * Kept outside the component so that an empty list is the same array on every render and
 * `summedView` isn't run again for nothing.
 */
const NO_TRANSFERS: StockTransfer[] = [];
const NO_GODOWNS: Godown[] = [];
const EMPTY = 'No transfers for this item.';

/** An item's stock moved between godowns or pools. */
export function StockTransfers({ search, patch }: PoolViewProps) {
  const { product } = search;
  const { data: godowns = NO_GODOWNS, error } = useQuery(godownsQuery);
  const { answer, state } = useReportAnswer(
    booksQuery(listStockTransfers, { query: { product } }),
    product !== '',
  );
  // Without an item the list is empty, even if an answer for an earlier one is still at hand.
  const transfers = product ? (answer?.data ?? NO_TRANSFERS) : NO_TRANSFERS;
  const table = useMemo(() => transferColumns(godowns), [godowns]);
  // The sums are taken by the columns of the table, so the table has to be built first and a new
  // one means new sums.
  const view = useMemo(() => summedView(transfers, table), [transfers, table]);
  const isCopy = isReadOnlyRuntime(useRuntime());
  const addHint = useAddHint();
  // A read-only run leaves out the hint about adding.
  const empty = isCopy ? EMPTY : `${EMPTY} ${addHint}`;
  return (
    <EntryRegister
      {...poolList({ search, patch })}
      things="transfers"
      table={table}
      view={view}
      {...state}
      loading={product !== '' && state.loading}
      error={error ?? state.error}
      unchosen={!product && 'No item chosen'}
      emptyText={product ? empty : chooseItemText(search)}
      jumpText={({ reference }) => reference}
      pinned={1}
      item={product}
      work={{
        ...WORK,
        blank: product ? () => blankTransfer(product) : undefined,
        // Made on each render because the choices need the godowns loaded so far. `blank` depends
        // on the item in the same way: without one it is undefined, as a new transfer would have
        // no product to belong to.
        fields: (transfer, change) => (
          <TransferFields transfer={transfer} godowns={godowns} onChange={change} />
        ),
      }}
    />
  );
}

/**
 * The parts of the work that need neither the item nor the godowns; `StockTransfers` adds the two
 * omitted ones.
 */
const WORK: Omit<EntryWork<StockTransfer>, 'blank' | 'fields'> = {
  addLabel: 'Add transfer',
  // An empty id marks a transfer that isn't in the books yet, which is how `blankTransfer` makes
  // it.
  titleOf: ({ id }) => (id ? 'Change transfer' : 'New transfer'),
  // `item_name` is taken out so that it isn't sent in the body. The check below gets a blank one
  // only to have a complete transfer, and doesn't read it.
  save: async ({ id, item_name: _, ...body }, laid_over) => {
    const problem = transferProblem({ id, item_name: '', ...body });
    // Throwing ends the save before any call. Five units from one godown to the same godown and
    // pool stop here, while a move from wholesale to retail within that godown goes through.
    if (problem) throw new Error(problem);
    // The id comes from the books' answer, since the transfer had none until now.
    if (!id) return { id: (await callBooks(createStockTransfer, { body })).data.id };
    // The id goes in the parameters and not in the body. `laid_over` is sent with a change only,
    // never with a new transfer.
    const edit = { parameters: { id }, body: { ...body, laid_over } };
    const { before } = await callBooks(updateStockTransfer, edit);
    return { id, before };
  },
  savedText: 'Transfer saved',
  deleteQuestion: ({ quantity, transfer_date }) =>
    `Delete the transfer of ${formatReportQuantity(quantity)} on ${formatDate(transfer_date)}? The godown balances are worked out again.`,
  remove: ({ id }) => callBooks(removeStockTransfer, { parameters: { id } }),
  removedText: () => 'Transfer deleted',
};

interface TransferFieldsProps {
  transfer: StockTransfer;
  godowns: readonly Godown[];
  onChange: (changes: Partial<StockTransfer>) => void;
}

function TransferFields({ transfer, godowns, onChange }: TransferFieldsProps) {
  // One list serves both sides. Its first option has an empty value, for a side that names no
  // godown.
  const places = godownChoices(godowns);
  // `name` is both the field that is read and the key of the change, so a choice on one side
  // leaves the other side as it was.
  const place = (name: 'from_location' | 'to_location', label: string) => (
    <SelectField
      id={`transfer-${name}`}
      label={label}
      fieldWidth="15rem"
      value={transfer[name]}
      options={places}
      onValueChange={location => onChange({ [name]: location })}
    />
  );
  // Chosen apart from the godown, so a side can have a godown, a pool or both.
  const pool = (name: 'from_channel' | 'to_channel') => (
    <SelectField
      id={`transfer-${name}`}
      label="Pool"
      fieldWidth="10rem"
      value={transfer[name]}
      options={poolChannelOptions}
      onValueChange={channel => onChange({ [name]: channel })}
    />
  );
  // The id is passed in because it doesn't always follow the field's name: `narration` is edited
  // in `transfer-note`.
  const text = (name: 'reference' | 'narration', label: string, id: string) => (
    <TextField
      id={id}
      label={label}
      fieldWidth="14rem"
      value={transfer[name]}
      onChange={({ target }) => onChange({ [name]: target.value })}
    />
  );
  // The quantity is stored as a number without a sign: -5 becomes 5, and text that isn't a number
  // becomes 0. The direction of a move comes from its From and To sides alone. A quantity of 0 can
  // stand in the form, but `transferProblem` turns it down on saving.
  return (
    <>
      <Field label="Date" name="transfer_date" htmlFor="transfer-date" width="9.5rem">
        <DateInput
          id="transfer-date"
          required
          when="past"
          data-autofocus=""
          {...doubtProps(datedAheadDoubt(transfer.transfer_date, workingDate()))}
          value={transfer.transfer_date}
          onChange={({ target }) => onChange({ transfer_date: target.value })}
        />
      </Field>
      <QuantityField
        id="transfer-qty"
        label="Qty"
        name="quantity"
        required
        value={transfer.quantity}
        onChange={typed => onChange({ quantity: Math.abs(Number(typed)) || 0 })}
      />
      {place('from_location', 'From')}
      {pool('from_channel')}
      {place('to_location', 'To')}
      {pool('to_channel')}
      {text('reference', 'Ref', 'transfer-reference')}
      {text('narration', 'Note', 'transfer-note')}
    </>
  );
}
