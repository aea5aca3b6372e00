/*
 * Explains a return to its user, in paragraphs that both returns share and passages chosen by
 * `type`. The words describe behaviour that lives elsewhere: gstReturnCsv writes the fixed columns
 * and leaves out those for people alone, and FilingTools offers the files of a month for GSTR-1
 * only. Nothing but the wording ties them together, so a change there needs a look here.
 */
import type { GstReturnType } from './route';

export function GstReturnHelp({ type }: { type: GstReturnType }) {
  // For purchases `isSales && …` gives false, which React renders as nothing, so the last
  // paragraph runs straight on to what is said of From and To.
  const isSales = type === 'gstr1';
  return (
    <>
      <p>
        The tables of the return for the period: bills of parties with a GSTIN (B2B), inter-state bills above
        ₹1,00,000 to unregistered customers (B2CL; ₹2,50,000 before August 2024), all other bills by place and
        rate (B2CS), exempted supplies, the HSN summary, and notes and returns (CDNR).{' '}
        {isSales
          ? 'Goods that came back count on the day on which they came, and stand among the buyers with a GSTIN only if their bill does. HSN empty lists what has no HSN code yet; B2CS details and list show the bills behind B2CS.'
          : 'The GSTIN summary has a line for each supplier.'}
      </p>
      {!isSales && (
        <p>
          Input tax counts in the month in which the goods were received. Bills and notes stand under the
          supplier's own number and date; Recd.Date shows the day of receipt where it is another one, on
          screen, paper and in the workbook, not in the portal's file. Bills of suppliers who got a GSTIN
          later are named when the month's GSTR-1 is saved for filing.
        </p>
      )}
      <p>
        F12 exports the table as it prints. Portal CSV writes it in the portal's layout, with its fixed
        columns.{' '}
        {isSales &&
          'For a whole month, Filing JSON and Filing Excel hold all tables, with exempted sales only in their own table and hamali included. Their taxes are worked out of each taxable value, as the portal does it, and may be some paise off the books. They are refused, with what to correct, when the tables and the HSN summary disagree. What the portal would refuse for its number alone is left out, and named with all else to look at once the file is saved. '}
        Changing From moves To one month on. Enter opens the bill; F2 marks lines, and F10 then prints only
        them.
      </p>
    </>
  );
}
