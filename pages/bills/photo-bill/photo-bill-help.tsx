import { KeyName } from '~/entry/key-name';
import { ContextHelp } from '~/kit/fields/context-help';

export function PhotoBillHelp() {
  return (
    <ContextHelp label="Bill from photos help">
      <p>
        Photograph the whole bill: the top with the supplier's name, GSTIN and bill number, the item table a
        part at a time, and the totals. The parts may overlap. Up to 6 photos make a bill; then press Read the
        bill. A slip without a table of goods is entered by hand.
      </p>
      <p>
        A bill with an e-invoice QR code is read from the code, too: its supplier, number, date and value are
        exact, and a bill that is already entered is stopped before it is read.
      </p>
      <p>
        Each line is found among your items, in your packs: a bill priced by the tonne, kilogram, litre or
        case is worked out in packs. Free goods come into stock with the others, and all cost together what
        the bill asks for. Charges are entered as the supplier's earlier bills have them, and a discount on
        the whole bill before GST as one of each line. A line that is not a sure match lists the likely items.
      </p>
      <p>
        Check the lines against the photos, and save the bill (<KeyName job="save" />
        ). Hold (<KeyName job="hold" />) keeps it in Drafts, to be finished on the bill screen (menu 1 E N),
        where a line without an item shows its printed name and takes what was read of it as soon as it has
        one. A bill is in Drafts from the moment it is read.
      </p>
    </ContextHelp>
  );
}
