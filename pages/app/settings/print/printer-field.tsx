import { useQuery } from '@tanstack/react-query';
import { nativePrintersQuery, printerOptions, usePrinterChoice } from '~/bills/print-choices';
import { SelectField } from '~/kit/fields/select';
import styles from './screen.module.css';

/** Stands among the printers for the choice to be asked. No printer can have this name. */
const ASK = '\nask';

/** The field for where this computer prints without asking; the choice counts at once. */
export function PrinterField() {
  const { data: printers } = useQuery(nativePrintersQuery);
  const [{ ask, name }, choose] = usePrinterChoice();
  return (
    <div className={styles.row}>
      <SelectField
        label="Printer"
        fieldWidth="44rem"
        data-autofocus=""
        options={[
          ...printerOptions(printers ?? [], name),
          { value: ASK, label: 'Ask each time (print dialog)' },
        ]}
        value={ask ? ASK : name}
        onValueChange={value => choose(value === ASK ? { ask: true, name: '' } : { ask: false, name: value })}
      />
      <span className={styles.muted}>
        {ask
          ? 'bills, notes and slips show the print dialog'
          : 'bills, notes and slips print here with no dialog'}{' '}
        · this computer only
      </span>
    </div>
  );
}
