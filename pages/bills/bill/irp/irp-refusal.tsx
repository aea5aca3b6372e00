import { isRecord } from '@zarvo/values/record';
import { ApiError, errorMessage } from '~/runtime/books/api-error';
import styles from './irp.module.css';

export type AskedOfIrp = 'e-invoice' | 'e-invoice and e-way bill' | 'e-way bill';

/** What is wrong, field by field; null for a failure that isn't put right by any of them. */
export function refusedFields(error: unknown): [field: string, reason: string][] | null {
  if (!(error instanceof ApiError) || error.status !== 400 || !isRecord(error.data)) return null;
  return Object.entries(error.data).map(([field, problem]) => [
    field,
    isRecord(problem) ? String(problem.message ?? '') : '',
  ]);
}

/**
 * The failures whose own sentence says what to do: a missing sign-in, a bill that can't have it or that somebody else is
 * filing, and a main device or portal that is away or isn't set up.
 */
const TELLING = [400, 401, 403, 409, 502, 503];

export function failureText(error: unknown, what: AskedOfIrp): string {
  if (error instanceof ApiError && TELLING.includes(error.status)) return errorMessage(error);
  const thing = what === 'e-way bill' ? what : 'e-invoice';
  return `Could not generate the ${thing}. Review the details and try again.`;
}

const PINCODE_OF_ACCOUNT =
  'Correct the pincode in the account and try again. If the town was wrong, too, choose the customer again on the bill (F4).';
const HSN_OF_PRODUCT = 'Correct the HSN code of the product, then open the bill (F4) and save it.';

/** How what is wrong in a field reaches the portal; the first that fits. A number's own sentence says all. */
const WAYS: readonly (readonly [RegExp, string])[] = [
  [/^(DocDtls\.No|docNo)$/, ''],
  [/^(SellerDtls\.|from[A-Z])/, 'Correct Company Details (8 A) and try again.'],
  [/hsn/i, HSN_OF_PRODUCT],
  [/Pin/, PINCODE_OF_ACCOUNT],
  [
    /^(BuyerDtls\.|ShipDtls\.|Gstin|to[A-Z])/,
    'Correct the account, then choose the customer again on the bill (F4).',
  ],
  // Neither a field nor a code is told.
  [/^Portal$/, 'Try again in a few minutes.'],
  [/./, 'Correct the reported fields and try again.'],
];

function wayOut(
  field: string,
  { asksPincode, isNote }: Pick<IrpErrorTableProps, 'asksPincode' | 'isNote'>,
): string {
  const way = WAYS.find(([name]) => name.test(field))?.[1] ?? '';
  if (asksPincode && way === PINCODE_OF_ACCOUNT) return 'Enter the right pincode and try again.';
  if (isNote && way === HSN_OF_PRODUCT) return 'Correct the HSN code on its line (F4) and save the note.';
  return way;
}

interface IrpErrorTableProps {
  what: AskedOfIrp;
  fields: readonly (readonly [field: string, reason: string])[];
  /** Whether the pincode is corrected beside the table, and in no account. */
  asksPincode: boolean;
  /** Its lines have codes of their own, and no products. */
  isNote: boolean;
}

export function IrpErrorTable({ what, fields, ...where }: IrpErrorTableProps) {
  const ways = new Set(fields.map(([field]) => wayOut(field, where)));
  return (
    <div role="alert" className={styles.refused}>
      <p>{[`The ${what} was not generated.`, ...ways].filter(Boolean).join(' ')}</p>
      <table>
        <thead>
          <tr>
            <th>Error Key</th>
            <th>Error Message</th>
          </tr>
        </thead>
        <tbody>
          {fields.map(([field, reason]) => (
            <tr key={field}>
              <td>{field}</td>
              <td>{reason}</td>
            </tr>
          ))}
        </tbody>
      </table>
    </div>
  );
}
