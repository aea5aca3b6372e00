/**
 * Static help text that the rate difference screen hands on as its help. It's one constant element
 * without props or state, so the keys and limits that it names are plain words and have to be
 * changed by hand when the code changes.
 */
export const HELP = (
  <>
    <p>
      Every stock line billed with the party in the period — purchases, purchase returns, sales and sales
      returns — with the bill price, the actual (agreed) price and the difference. Rate Diff is Bill Price −
      Act.Price and Diff.Amt is Units × Rate Diff; lines without an actual price show none.
    </p>
    <p>
      F4 types the actual price of the line under the cursor (0 clears it); Enter keeps it and moves to the
      next line. F3 saves the typed prices. F2 marks lines: F10 prints only the marked lines, and F9 prepares
      a GST credit note from up to 15 marked sales or sales-return lines of a positive net difference, opened
      on the note screen for review. Enter opens the bill.
    </p>
    <p>
      With a From date in last year its lines are listed, too: their prices are kept in this year, and so is
      the credit note.
    </p>
  </>
);
