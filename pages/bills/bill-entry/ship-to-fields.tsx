/*
 * Draws the fields for a recipient who differs from the party and sends each edit to patchShipTo
 * as a change of that one field. The recipient may be picked from the same accounts as the party
 * or typed freely. Unlike the party's fields, these don't depend on the payment mode and stay open
 * for typing after an account was picked.
 */
import { HeaderBreak } from '~/entry/header-fields';
import { HeaderText } from '~/entry/header-text';
import { AadhaarField, GstinField, MobileField, StateField } from '~/entry/particulars';
import { Lookup } from '~/kit/choose/lookup';
import { Field } from '~/kit/fields/field';
import { PlaceLookup } from '~/masters/place-lookup';
import { PARTY_LOOKUP_COLUMNS, PARTY_LOOKUP_WIDTH } from '../bill-party';
import type { BillHeaderState } from './bill';
import { blankParty } from './bill-draft-value';

/**
 * Stands in for reading while the bill has no recipient. It is shared by all renders, so it must
 * not be changed in place; edits go through patchShipTo.
 */
const BLANK = blankParty();

/** Who gets the goods, when that isn't the party. */
export function ShipToFields({ bill }: { bill: BillHeaderState }) {
  const { invoice, parties, patchShipTo } = bill;
  const recipient = invoice.ship_to_party ?? BLANK;
  // The lookup's value is always empty and the recipient's name is only its label, so no account
  // is shown as the current choice. The Aadhaar field is drawn only while it holds something: it
  // can be corrected here, but emptying it takes the field away.
  return (
    <>
      <HeaderBreak />
      <Field label="Ship to" htmlFor="bill-ship-name" width="clamp(17rem, 55%, 20rem)">
        <Lookup
          aria-label="Ship to"
          options={parties}
          columns={PARTY_LOOKUP_COLUMNS}
          panelWidth={PARTY_LOOKUP_WIDTH}
          placeholder="Type a name, or pick a saved account (F2)"
          value=""
          label={recipient.name}
          onSelect={bill.selectShipTo}
          onClear={bill.clearShipTo}
          onFreeText={name => patchShipTo({ name })}
          onRefresh={bill.refreshLookups}
        />
      </Field>
      <GstinField id="bill-ship-gstin" value={recipient.gstin} onText={gstin => patchShipTo({ gstin })} />
      <StateField
        id="bill-ship-state"
        value={recipient.state_code}
        onText={state_code => patchShipTo({ state_code })}
      />
      <MobileField id="bill-ship-phone" value={recipient.phone} onText={phone => patchShipTo({ phone })} />
      <HeaderBreak />
      <HeaderText
        id="bill-ship-address_1"
        label="Address"
        width="16rem"
        value={recipient.address_1}
        onText={address_1 => patchShipTo({ address_1 })}
      />
      <HeaderText
        id="bill-ship-address_2"
        label="Line 2"
        width="14rem"
        value={recipient.address_2}
        onText={address_2 => patchShipTo({ address_2 })}
      />
      <Field label="Place" htmlFor="bill-ship-place" width="14rem">
        <PlaceLookup
          id="bill-ship-place"
          label="Ship place"
          value={recipient.place}
          onChange={place => patchShipTo({ place })}
        />
      </Field>
      <HeaderText
        form="digits"
        id="bill-ship-pincode"
        label="PIN"
        width="7rem"
        maxLength={6}
        value={recipient.pincode}
        onText={pincode => patchShipTo({ pincode })}
      />
      {recipient.aadhaar && (
        <AadhaarField
          id="bill-ship-aadhaar"
          value={recipient.aadhaar}
          onText={aadhaar => patchShipTo({ aadhaar })}
        />
      )}
    </>
  );
}
