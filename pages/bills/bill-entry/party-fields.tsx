/*
 * Draws the party's part of the bill header from the shared header state and writes each edit back
 * through that state's patch and select functions. The payment mode steers it all: on cash the
 * fields can be typed in, while on credit they are disabled and the optional ones appear only when
 * they hold something. The name lookup follows the same mode, taking free text on cash and only a
 * saved account on credit.
 */
import { partyWord } from '@zarvo/bill-model/document-types';
import { BalanceFact, HeaderFact } from '~/entry/header-band';
import { HeaderBreak } from '~/entry/header-fields';
import { HeaderText } from '~/entry/header-text';
import { AadhaarField, GstinField, MobileField, StateField } from '~/entry/particulars';
import { Lookup } from '~/kit/choose/lookup';
import { Field } from '~/kit/fields/field';
import { PlaceLookup } from '~/masters/place-lookup';
import { PARTY_LOOKUP_COLUMNS, PARTY_LOOKUP_WIDTH } from '../bill-party';
import type { BillHeaderState } from './bill';

/**
 * The fields for the party by name, and for what the bill prints of it. On credit all that comes from the saved
 * account.
 */
export function PartyFields({ bill }: { bill: BillHeaderState }) {
  const { invoice, patchParty } = bill;
  const { party, payment_mode } = invoice;
  // Switches each field below between typing and mere display. PAN is a fact on credit and a text
  // field on cash; the two are never drawn together, so both can carry the id bill-pan.
  const credit = payment_mode === 'credit';
  // On credit the mobile field also appears when only the Aadhaar is filled in, and is then empty.
  // The Aadhaar field itself still needs its own value there.
  const hasNumbers = !credit || party.phone !== '' || party.aadhaar !== '';
  return (
    <>
      <PartyLookup bill={bill} />
      {party.account_id && <BalanceFact ofParty amount={bill.partyBalance} />}
      <Field label="Place" htmlFor="bill-place" width="clamp(10rem, 34%, 14rem)">
        <PlaceLookup
          id="bill-place"
          value={party.place}
          disabled={credit}
          onChange={place => patchParty({ place })}
        />
      </Field>
      <HeaderBreak />
      {(!credit || party.gstin) && (
        <GstinField
          id="bill-gstin"
          disabled={credit}
          value={party.gstin}
          onText={gstin => patchParty({ gstin })}
        />
      )}
      <StateField
        id="bill-state"
        required
        disabled={credit}
        value={party.state_code}
        onText={state_code => patchParty({ state_code })}
      />
      {credit && party.pan && (
        <HeaderFact label="PAN" id="bill-pan">
          {party.pan}
        </HeaderFact>
      )}
      {hasNumbers && (
        <MobileField
          id="bill-mobile"
          pattern="\d{10}"
          disabled={credit}
          value={party.phone}
          onText={phone => patchParty({ phone })}
        />
      )}
      {(!credit || party.aadhaar) && (
        <AadhaarField
          id="bill-aadhaar"
          disabled={credit}
          value={party.aadhaar}
          onText={aadhaar => patchParty({ aadhaar })}
        />
      )}
      {!credit && (
        <HeaderText
          form="capitals"
          id="bill-pan"
          label="PAN"
          width="8.25rem"
          maxLength={10}
          value={party.pan}
          onText={pan => patchParty({ pan })}
        />
      )}
    </>
  );
}

/**
 * Picks the party, or on cash takes a typed name. The text shown is the party's name and the
 * chosen value is kept apart from it, so a typed name can stand there without an account.
 */
function PartyLookup({ bill }: { bill: BillHeaderState }) {
  const { docType, invoice, multiKey, parties, partyValue, addNew } = bill;
  const { party, payment_mode } = invoice;
  const word = partyWord(docType);
  // The handler for free text is passed on cash alone. On credit the bill needs an account to be
  // owed by, so mustChoose takes its place.
  const kind =
    payment_mode === 'credit'
      ? { mustChoose: true, placeholder: 'Type a saved account name (F2 lists all)' }
      : {
          onFreeText: bill.typePartyName,
          listOnRequest: 'Saved accounts',
          placeholder: 'Type a name (F2 lists saved accounts)',
        };
  // The autofocus attribute is an empty string when there is a multi key, which sets it, and
  // undefined otherwise, which leaves it off the element.
  return (
    <Field label={word} htmlFor="bill-party" width="clamp(17rem, 55%, 26rem)">
      <Lookup
        {...kind}
        data-autofocus={multiKey ? '' : undefined}
        aria-label={word}
        aria-keyshortcuts="/ F2"
        options={parties}
        columns={PARTY_LOOKUP_COLUMNS}
        panelWidth={PARTY_LOOKUP_WIDTH}
        loading={bill.accountsLoading}
        value={partyValue}
        label={party.name}
        onSelect={bill.selectParty}
        onClear={bill.clearParty}
        onRefresh={bill.refreshLookups}
        onAddNew={name => addNew({ field: 'party' }, name)}
        addNewLabel="New account"
      />
    </Field>
  );
}
