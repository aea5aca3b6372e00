import { Link } from '@tanstack/react-router';
import type { AccountAddress } from '@zarvo/native-contract/books/accounts/account-addresses';
import type { Account } from '@zarvo/native-contract/books/accounts/accounts';
import { licenceFieldLabel } from '@zarvo/values/licences';
import { useState } from 'react';
import { DocField, DocFields, DocSection } from '~/kit/document/doc-section';
import { toolbarButtonClass } from '~/kit/document/toolbar-button';
import styles from './screen.module.css';

const PARTICULARS = [
  ['City / town', 'place'],
  ['Pincode', 'pincode'],
  ['State', 'state'],
  ['State code', 'state_code'],
  ['Mandal', 'mandal'],
  ['District', 'district'],
  ['Phone', 'phone'],
  ['Other phone', 'alternate_phone'],
  ['Contact person', 'contact_person'],
  ['Email', 'email'],
  ['Transport', 'default_transport'],
  ['PAN', 'pan'],
  ['Aadhaar', 'aadhaar'],
] as const satisfies readonly (readonly [string, keyof AccountAddress])[];

export function AccountAddresses({ account, readOnly }: { account: Account; readOnly: boolean }) {
  const { id: accountId, addresses } = account;
  const [chosen, setChosen] = useState(account.default_address_id);
  const selected = addresses.find(({ id }) => id === chosen) ?? addresses[0];
  const nameOf = (address: AccountAddress) => address.place || `Address ${addresses.indexOf(address) + 1}`;
  return (
    <DocSection label="Addresses">
      <div className={styles.addressesHead}>
        <h2>Addresses</h2>
        {!readOnly && (
          <Link
            to="/accounts/$accountId/addresses/new"
            params={{ accountId }}
            className={toolbarButtonClass()}
          >
            Add address
          </Link>
        )}
      </div>
      {!selected && <p className={styles.none}>No addresses saved.</p>}
      {selected && (
        <table aria-label="Account addresses" className={styles.addresses}>
          <thead>
            <tr>
              <th>City / town</th>
              <th>Address</th>
              <th>GSTIN</th>
              <th>Use</th>
              {!readOnly && <th>Action</th>}
            </tr>
          </thead>
          <tbody>
            {addresses.map(address => (
              <tr key={address.id} aria-selected={address === selected}>
                <td>
                  <button
                    type="button"
                    aria-pressed={address === selected}
                    onClick={() => setChosen(address.id)}
                  >
                    {nameOf(address)}
                  </button>
                </td>
                <td>{[address.address_1, address.address_2].filter(Boolean).join(', ') || '—'}</td>
                <td>{address.gstin || '—'}</td>
                <td>{address.id === account.default_address_id ? 'Default' : '—'}</td>
                {!readOnly && (
                  <td>
                    <Link
                      to="/accounts/$accountId/addresses/$addressId"
                      params={{ accountId, addressId: address.id }}
                      aria-label={`Edit address ${nameOf(address)}`}
                    >
                      Edit
                    </Link>
                  </td>
                )}
              </tr>
            ))}
          </tbody>
        </table>
      )}
      {selected && (
        <DocFields label={`Particulars of ${nameOf(selected)}`}>
          {PARTICULARS.map(([label, key]) => (
            <DocField key={key} label={label}>
              {selected[key]}
            </DocField>
          ))}
          {Object.entries(selected.licenses).map(([key, number]) => (
            <DocField key={key} label={licenceFieldLabel(key)}>
              {number}
            </DocField>
          ))}
        </DocFields>
      )}
    </DocSection>
  );
}
