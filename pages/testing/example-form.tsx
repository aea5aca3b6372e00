/*
 * Shows an order form whose values all live in one state object, kept as the text or option value
 * that each field hands over. Fields report a change, `change` or `changeLine` puts it into a new
 * order, and the next render passes it back down. Saving hands the whole order to `onSave` and
 * then starts over with a blank one.
 */
import { useState } from 'react';
import type { PickOption } from '~/kit/choose/fuzzy-search';
import { Lookup } from '~/kit/choose/lookup';
import { DateInput } from '~/kit/fields/date-input/date-input';
import { Field } from '~/kit/fields/field';
import { SelectField } from '~/kit/fields/select';
import { TextField } from '~/kit/fields/text-field';
import { EntryForm, FieldRows } from '~/kit/form/entry-form';
import { KeyLegend } from '~/kit/legend/key-legend';
import { WorkbenchHeader } from '~/kit/screen/workbench-header';

// How a form is built: the values are the screen's, the kit does the rest. A name on a field is all that it
// takes for a refusal to stand beside it.

export interface Order {
  /**
   * The `value` of the chosen option, not its label; empty while none is chosen.
   */
  party: string;
  date: string;
  priority: string;
  remark: string;
  lines: readonly OrderLine[];
}

interface OrderLine {
  item: string;
  /**
   * Stays text as typed, so an unfinished number isn't altered under the user's hands.
   */
  quantity: string;
  due: string;
}

interface ExampleFormProps {
  parties: readonly PickOption[];
  items: readonly PickOption[];
  /**
   * Has to reject when the order isn't saved: a promise that resolves empties the form.
   */
  onSave: (order: Order) => Promise<void>;
}

const PRIORITIES = [
  { value: 'usual', label: 'Usual' },
  { value: 'urgent', label: 'Urgent' },
];
/**
 * One object fills all three lines of `BLANK`. That works because `changeLine` copies a line
 * before changing it; writing into it would change every blank line at once.
 */
const NO_LINE: OrderLine = { item: '', quantity: '', due: '' };
const BLANK: Order = {
  party: '',
  date: '',
  priority: 'usual',
  remark: '',
  lines: [NO_LINE, NO_LINE, NO_LINE],
};

export function ExampleForm({ parties, items, onSave }: ExampleFormProps) {
  const [order, setOrder] = useState(BLANK);
  // Builds on the state before it, not on the rendered `order`, so two changes ahead of one render
  // both count.
  const change = (part: Partial<Order>) => setOrder(before => ({ ...before, ...part }));
  // Replaces the line at `row` and leaves the others as the same objects: `changeLine(1, {
  // quantity: '5' })` alters only the second line.
  const changeLine = (row: number, part: Partial<OrderLine>) =>
    setOrder(({ lines, ...rest }) => ({
      ...rest,
      lines: lines.map((line, index) => (index === row ? { ...line, ...part } : line)),
    }));
  // The order is cleared only after `onSave` resolves. When it rejects, the error goes on to
  // `EntryForm` and what was typed stays.
  const save = async () => {
    await onSave(order);
    setOrder(BLANK);
  };
  return (
    <>
      <WorkbenchHeader title="Order" help="What a party has ordered, and when each item is due." />
      <EntryForm onSave={save} values={order} saveLabel="Save order" startsOver>
        <FieldRows>
          <Field label="Party" name="party">
            <OptionLookup
              options={parties}
              value={order.party}
              onChange={party => change({ party })}
              begins
            />
          </Field>
          <Field label="Date" name="date" help="Typed as 5, 0503 or 5-3-24.">
            <DateInput
              required
              value={order.date}
              onChange={({ target }) => change({ date: target.value })}
            />
          </Field>
          <SelectField
            label="Priority"
            name="priority"
            options={PRIORITIES}
            value={order.priority}
            onValueChange={priority => change({ priority })}
          />
          <TextField
            label="Remark"
            name="remark"
            value={order.remark}
            onChange={({ target }) => change({ remark: target.value })}
          />
        </FieldRows>
        {order.lines.map((line, row) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a line has nothing else to be told by.
          <div key={row} style={{ display: 'flex', flexWrap: 'wrap', gap: '0.25rem 1rem' }}>
            <Field label="Item" name={`item-${row}`} width="22rem">
              <OptionLookup options={items} value={line.item} onChange={item => changeLine(row, { item })} />
            </Field>
            <TextField
              label="Quantity"
              name={`quantity-${row}`}
              fieldWidth="10rem"
              inputMode="decimal"
              value={line.quantity}
              onChange={({ target }) => changeLine(row, { quantity: target.value })}
            />
            <Field label="Due" name={`due-${row}`} width="10rem">
              <DateInput value={line.due} onChange={({ target }) => changeLine(row, { due: target.value })} />
            </Field>
          </div>
        ))}
      </EntryForm>
      <KeyLegend keys={['save', 'next', 'edit', 'stopEdit', 'list', 'move', 'back']} />
    </>
  );
}

interface OptionLookupProps {
  options: readonly PickOption[];
  value: string;
  onChange: (value: string) => void;
  /** The entry begins here, and can't do without. */
  begins?: boolean;
}

/**
 * Kept outside the component so that each render passes the same array.
 */
const COLUMNS = [
  { key: 'name', title: 'Name', width: 'minmax(0, 1fr)', render: (option: PickOption) => option.label },
  { key: 'place', title: 'Place', width: '9rem', render: (option: PickOption) => option.description },
];

/**
 * The form stores only an option's value, so its label is looked up at each render; a value that
 * isn't among the options shows as empty. Clearing reports an empty string, the same as in a blank
 * order. With `begins` off, `data-autofocus` is undefined and React leaves the attribute out.
 */
function OptionLookup({ options, value, onChange, begins = false }: OptionLookupProps) {
  return (
    <Lookup
      required={begins}
      data-autofocus={begins ? '' : undefined}
      options={options}
      columns={COLUMNS}
      value={value}
      label={options.find(option => option.value === value)?.label ?? ''}
      onSelect={option => onChange(option.value)}
      onClear={() => onChange('')}
    />
  );
}
