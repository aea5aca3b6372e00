import { toolbarButtonClass } from '~/kit/document/toolbar-button';
import { WorkbenchHeader } from '~/kit/screen/workbench-header';
import { PageTitle } from '~/runtime/page-title';
import { isReadOnlyRuntime } from '~/runtime/session/runtime-config';
import { useRuntime } from '~/runtime/session/runtime-provider';
import { AddressLink } from '../address-link';
import { MenuPadPage } from '../menu-pad-page';
import styles from './saved-entries.module.css';

/** Where all entries begin; in books that are only read, where the saved ones are found. */
export function Screen() {
  const readOnly = isReadOnlyRuntime(useRuntime());
  return readOnly ? <SavedEntries /> : <MenuPadPage padKey="1" title="Transactions" />;
}

const BILLS = '/transactions/invoices';

const TOPICS: readonly (readonly [topic: string, lists: Readonly<Record<string, string>>])[] = [
  ['Sales', { 'View sales': `${BILLS}?invoice_types=SIN` }],
  ['Purchases', { 'View purchases': `${BILLS}?invoice_types=PIN` }],
  [
    'Returns',
    {
      'Sales returns': `${BILLS}?invoice_types=SR`,
      'Purchase returns': `${BILLS}?invoice_types=PR`,
    },
  ],
  ['Receipts and payments', { 'Money entries': '/transactions/accounting' }],
  ['Credit notes', { 'View credit notes': `${BILLS}?invoice_types=CNI,CNR` }],
  ['Debit notes', { 'View debit notes': `${BILLS}?invoice_types=DNI,DNR` }],
  ['Other purchases', { 'View other purchases': `${BILLS}?invoice_types=OPN` }],
  ['Bill history', { 'Changed bills': '/transactions/altered-invoices' }],
];

function SavedEntries() {
  return (
    <>
      <PageTitle title="Transactions" />
      <WorkbenchHeader title="Transactions">
        <AddressLink to={BILLS} via="menu" className={toolbarButtonClass()}>
          Find a bill
        </AddressLink>
      </WorkbenchHeader>
      <nav aria-label="Transaction entries" className={styles.topics}>
        {TOPICS.map(([topic, lists], index) => (
          <div key={topic} className={styles.topic}>
            <span>{topic}</span>
            {Object.entries(lists).map(([text, to]) => (
              <AddressLink key={text} to={to} via="menu" data-autofocus={index === 0 ? '' : undefined}>
                {text}
              </AddressLink>
            ))}
          </div>
        ))}
      </nav>
    </>
  );
}
