/*
 * Lets the user fill in, preview and print a self certification form. What is typed goes to the
 * search; formXInForce lays it over the company's particulars, and the result feeds the fields,
 * the preview and the printed sheet alike. Keep for the company records the values in force and
 * then clears the search, so that the form rests on the company's particulars again.
 */
import { createPortal } from 'react-dom';
import { DateInput } from '~/kit/fields/date-input/date-input';
import { Field, fieldInputClass } from '~/kit/fields/field';
import { TextChoice } from '~/kit/filters/text-choice';
import { handleFormKeyDown } from '~/kit/keyboard/enter-navigation';
import { useScreenKeys } from '~/kit/keyboard/screen-keys';
import { KeyLegend } from '~/kit/legend/key-legend';
import { useReportDate } from '~/kit/report/report-period';
import { useSearchPatch } from '~/kit/report/report-search';
import { CopyLinkButton, PrintButton } from '~/kit/report/tools';
import { WorkbenchHeader } from '~/kit/screen/workbench-header';
import { toast } from '~/kit/toast/toast';
import { errorMessage } from '~/runtime/books/api-error';
import { printShown } from '~/runtime/host/print-report';
import { PageTitle } from '~/runtime/page-title';
import { KeepForCompany } from '../keep-for-company';
import { useCompanyParticulars } from '../stock-items';
import styles from './form-x.module.css';
import { FormXText } from './form-x-text';
import { formXDefaults, formXInForce } from './model';
import { type FormXParticulars, parseFormXSearch, AppReportsStockReportsFormXRoute as Route } from './route';

/**
 * The order here is the order on screen, and the first entry receives the autofocus. The keys must
 * be those of FormXParticulars, since they index the search, the usual values and the values in
 * force.
 */
const FIELDS: readonly { key: keyof FormXParticulars; label: string; width: string }[] = [
  { key: 'owner', label: 'Signatory', width: '20rem' },
  { key: 'parent', label: 'Son / daughter of', width: '22rem' },
  { key: 'address', label: 'Licensed premises', width: '32rem' },
  { key: 'place', label: 'Place', width: '14rem' },
];

export function Screen() {
  const search = Route.useSearch();
  const { date } = search;
  const patch = useSearchPatch(parseFormXSearch);
  const usual = formXDefaults(useCompanyParticulars());
  // Recomputed on each render from the search and the company, so it needs no state of its own
  // that could fall behind them.
  const inForce = formXInForce(search, usual);

  // The hook is given the date and a way to set it, so that a day it chooses lands in the search
  // like one typed by the user.
  useReportDate(date, day => void patch({ date: day }));

  // The button and the print key share this function. Nobody awaits the promise, so a failure is
  // caught here and shown as a toast; without that it would be an unhandled rejection.
  const print = () => void printShown().catch((error: unknown) => toast.error(errorMessage(error)));
  useScreenKeys({ print });

  // The fields show the values in force, so a recorded value can be edited in place, and one that
  // is emptied shows the company's again. Keeping is offered once a typed text is neither blank
  // nor equal to the usual one. It then sends all four values, the address and place under the
  // form's own keys, which leaves the company's general address as it is. Clearing the search
  // afterwards takes the date along. The printed sheet is placed directly under the body, outside
  // the screen's own layout.
  return (
    <div className={styles.screen}>
      <PageTitle title="Form X" />
      <WorkbenchHeader title="Form X" help={HELP}>
        <CopyLinkButton to="form" />
        <PrintButton onPrint={print} />
      </WorkbenchHeader>
      <form
        aria-label="Form X particulars"
        className={styles.fields}
        onKeyDown={handleFormKeyDown}
        onSubmit={event => event.preventDefault()}
      >
        {FIELDS.map(({ key, label, width }, place) => (
          <TextChoice
            key={key}
            label={label}
            fieldWidth={width}
            data-autofocus={place ? undefined : ''}
            value={inForce[key]}
            onChange={typed => void patch({ [key]: typed })}
          />
        ))}
        <Field label="Date" htmlFor="form-x-date" width="10rem">
          <DateInput
            id="form-x-date"
            className={fieldInputClass}
            data-enter-advance=""
            when="free"
            value={date}
            onChange={({ target }) => void patch({ date: target.value })}
          />
        </Field>
        <KeepForCompany
          isNew={FIELDS.some(({ key }) => search[key] !== '' && search[key] !== usual[key])}
          particulars={{
            owner: inForce.owner,
            father: inForce.parent,
            form_x_address: inForce.address,
            form_x_place: inForce.place,
          }}
          onKept={() => void patch(parseFormXSearch({}))}
        />
      </form>
      <section aria-label="Form X" className={styles.preview}>
        <FormXText {...inForce} date={date} />
      </section>
      <KeyLegend keys={['next', 'print', 'back']} />
      {createPortal(
        <section aria-label="Printed form x" data-print-orientation="portrait" className={styles.paper}>
          <FormXText {...inForce} date={date} />
        </section>,
        document.body,
      )}
    </div>
  );
}

const HELP = (
  <p>
    The self certification on the registers of insecticides. Its values come from the company's particulars
    and may be changed for this print; Keep for the company saves them.
  </p>
);
