/*
 * Shows under the grid the facts of the line in focus, or advice on typing when there is no such
 * line or it has no name yet. LineFacts gathers the facts as a list in which whatever doesn't
 * apply is falsy and is filtered out before drawing.
 */
import { isPlainAmountLine, noteLineTotal } from '@zarvo/bill-model/note';
import { noteLineKindOptions } from '@zarvo/bill-model/note-lines';
import type { NoteDocumentType, NoteLine } from '@zarvo/native-contract/books/notes/notes';
import { formatDate, formatMoney } from '@zarvo/values/format';
import { memo } from 'react';
import { Fact, LineBar } from '~/entry/line-bar';
import { useTouchMode } from '~/runtime/appearance/input-mode';

interface NoteLineHintProps {
  line: NoteLine | undefined;
  type: NoteDocumentType;
  isIgst: boolean;
  /** The names of accounts by id. */
  accountNames: ReadonlyMap<string, string>;
}

/** One row under the grid with all that is known of the line under the focus. */
export const NoteLineHint = memo(function NoteLineHint({ line, ...context }: NoteLineHintProps) {
  const touch = useTouchMode();
  return (
    <LineBar>{line?.name ? <LineFacts line={line} {...context} /> : touch ? TOUCH_ADVICE : ADVICE}</LineBar>
  );
});

/**
 * Names the path of the Enter key, which the wording for touch leaves out.
 */
const ADVICE =
  'Type what the amount is for, then Enter through kind, HSN, bill and GST %. Type the amount before GST, or leave it empty and type the Total including GST.';
const TOUCH_ADVICE =
  'Type what the amount is for, its kind, and the amount before GST or the Total including GST.';

function LineFacts({ line, type, isIgst, accountNames }: NoteLineHintProps & { line: NoteLine }) {
  const { original_invoice_number: original, original_invoice_date: dated, account } = line;
  // Falls back to the id while the name of an account isn't known.
  const accountName = (id: string) => accountNames.get(id) ?? id;
  // Each entry is a text or something falsy. The text also serves as the key of its fact.
  const facts = [
    noteLineKindOptions(type).find(({ value }) => value === line.line_type)?.label,
    original && `Corrects ${original}${dated && ` of ${formatDate(dated)}`}`,
    account && `Posts to ${accountName(account)}`,
    ...(['cgst', 'sgst', 'igst'] as const).map(tax => {
      // An account is named only when its tax has an amount, so a line taxed with CGST and SGST
      // doesn't mention an IGST account it may still carry.
      const posted = line[`${tax}_account`];
      return posted && line[`${tax}_amount`] !== 0 && `${tax.toUpperCase()} a/c ${accountName(posted)}`;
    }),
    // What grows while it is typed stands last, so that all else stays where it was.
    `Line total ${formatMoney(noteLineTotal(line))}`,
    !isPlainAmountLine(line) && `GST ${line.tax_rate}%${taxText(line, isIgst)}`,
    line.amount_tax_basis === 'inclusive' && 'Worked out from the total including GST',
  ].filter(Boolean);
  return (
    <>
      <b>{line.name}</b>
      {facts.map(fact => (
        <Fact key={String(fact)}>{fact}</Fact>
      ))}
    </>
  );
}

/**
 * Follows the split of the note: an amount of 100 at 18% gives IGST 18, or CGST 9 and SGST 9.
 */
function taxText({ cgst_amount, sgst_amount, igst_amount }: NoteLine, isIgst: boolean): string {
  return isIgst
    ? ` · IGST ${formatMoney(igst_amount)}`
    : ` · CGST ${formatMoney(cgst_amount)} + SGST ${formatMoney(sgst_amount)}`;
}
