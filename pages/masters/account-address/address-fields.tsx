/*
 * Draws the input rows of one address in two sections, for a page of its own or beside a new
 * account. The values belong to the parent: each change goes up through `onChange` as a patch with
 * just the keys that changed, and comes back in `address`. The state kept here serves other ends:
 * which rows must stay in sight, and which GSTIN was last whole. The type of the account and the
 * values decide whether the GSTIN and Aadhaar rows appear, and a new GSTIN makes further fields
 * required.
 */
import type { AddressFields } from '@zarvo/native-contract/books/accounts/account-addresses';
import { ADDRESS_PATTERNS } from '@zarvo/values/address-patterns';
import { correctedPan, gstinDoubt, panOfGstin } from '@zarvo/values/gstin';
import { licenceFields } from '@zarvo/values/licences';
import { useId, useState } from 'react';
import { Button } from '~/kit/fields/button';
import { Field } from '~/kit/fields/field';
import { TextField, type TextFieldProps } from '~/kit/fields/text-field';
import { doubtProps } from '~/kit/form/doubts';
import { FieldColumns, FieldSection } from '~/kit/form/entry-form';
import { useCompanyInfo } from '~/runtime/company/company-info';
import {
  addressFieldVisibility,
  gstinChanged,
  gstinWithStateCode,
  NEEDED_WITH_GSTIN,
} from '../account-addresses';
import { ReferenceOptionInput } from '../reference-option-input';
import { GrowingText } from './growing-text';

interface AccountAddressFieldsProps {
  address: AddressFields;
  /**
   * The parent has to merge the patch into the address it holds. A patch can carry several keys:
   * the GSTIN brings the state code and the PAN with it.
   */
  onChange: (change: Partial<AddressFields>) => void;
  /** The type of the account; empty while it isn't known. */
  typeName: string;
  /**
   * The fields stand beside those of a new account, which has its own for phone and e-mail. Otherwise the address is
   * all that the screen is about.
   */
  beside?: boolean;
}

/**
 * The licences are a map and not a text, so they have rows and a change handler of their own.
 */
type TextKey = Exclude<keyof AddressFields, 'licenses'>;

/** The browser's check of a field by its pattern, with the sentence for the user. */
function checkedBy(field: keyof typeof ADDRESS_PATTERNS): Pick<TextFieldProps, 'pattern' | 'title'> {
  // The `pattern` attribute takes a string, so only the source goes along and flags would be lost.
  // The browser matches it against the whole value and skips an empty one, so a pattern alone
  // doesn't make a field required.
  const { pattern, title } = ADDRESS_PATTERNS[field];
  return { pattern: pattern.source, title };
}

export function AccountAddressFields(props: AccountAddressFieldsProps) {
  const { address, onChange, typeName, beside = false } = props;
  const id = useId();
  // It is undefined until the company's data has come, and the state code then has no example in
  // its empty field.
  const ownState = useCompanyInfo().data?.map.get('state_code');
  // State keeps the address of the first render, however `address` changes later. It is what edits
  // are compared with, so the component has to be mounted anew for another address.
  const [opened] = useState(address);
  /** The names of the rows that were typed into: they stay, even when they are empty again. */
  const [typedInto, setTypedInto] = useState<readonly string[]>([]);
  const { showGst, showAadhaar } = addressFieldVisibility(address, typeName);
  /** The last whole GSTIN: one is corrected letter by letter. */
  const [wholeGstin, setWholeGstin] = useState(address.gstin);
  // The row stays for any of three reasons, so that it can't vanish while it is being emptied. Say
  // a farmer's address was opened with a GSTIN: once it is cleared, `showGst` turns false, but
  // `opened.gstin` still holds the row. `typedInto` does the same for a number that was typed
  // while the type was still unknown.
  const withGst = showGst || opened.gstin !== '' || typedInto.includes('gstin');
  const withAadhaar = showAadhaar || opened.aadhaar !== '' || typedInto.includes('aadhaar');
  // True from the first letter of a GSTIN that differs from the opened one, and false again when
  // the field is emptied or the old number is restored. It makes place, pincode and street address
  // required, so an old address that lacks them can still be saved with its GSTIN unchanged.
  const registering = gstinChanged(address.gstin, opened.gstin);

  // What the service refuses of a new account's address has its place in the account as its name.
  const nameOf = (field: string) => (beside ? `addresses.0.${field}` : field);
  // The props that tie a field to its value. A row with its own `onChange` must give it after this
  // spread, since the later prop wins. The id is also what labels and `fieldLink` look for.
  const text = (field: TextKey) => ({
    id: `${id}-${field}`,
    name: nameOf(field),
    value: address[field],
    onChange: ({ target }: { target: { value: string } }) => onChange({ [field]: target.value }),
  });
  // Finds the field by the id that `text` gave it, so it works for rows drawn with `text`. If the
  // row isn't there, the click does nothing, which is why the help of the state code offers the
  // GSTIN only while its row shows.
  const fieldLink = (field: TextKey, label: string) => (
    <Button look="link" onClick={() => document.getElementById(`${id}-${field}`)?.focus()}>
      {label}
    </Button>
  );
  // A name may be added many times, once for each change. That does no harm, since the list is
  // only asked whether it includes a name.
  const remember = (field: TextKey) => setTypedInto(before => [...before, field]);

  // Where `registering` is false, the spread of NEEDED_WITH_GSTIN adds nothing. The state code
  // can't be typed while there is a GSTIN, because the two digits of that number would replace it.
  // The phone keeps digits only: "040-23 45" becomes "0402345".
  const place = (
    <>
      <TextField
        label="City / village"
        {...(registering && NEEDED_WITH_GSTIN)}
        data-autofocus={beside ? undefined : ''}
        {...text('place')}
      />
      <TextField
        label="Pincode"
        inputMode="numeric"
        maxLength={6}
        required={registering}
        {...checkedBy('pincode')}
        {...text('pincode')}
      />
      <Field label="Street address" name={nameOf('address_1')} htmlFor={`${id}-address_1`}>
        <GrowingText maxLength={100} {...(registering && NEEDED_WITH_GSTIN)} {...text('address_1')} />
      </Field>
      <Field label="Address line 2" name={nameOf('address_2')} htmlFor={`${id}-address_2`}>
        <GrowingText maxLength={100} {...text('address_2')} />
      </Field>
      <TextField label="Mandal" {...text('mandal')} />
      <TextField label="District" {...text('district')} />
      <TextField label="State" {...text('state')} />
      <TextField
        label="State code"
        inputMode="numeric"
        maxLength={2}
        required
        readOnly={address.gstin !== ''}
        // The field gives the usual code as an example: hardly anybody knows the codes by heart.
        placeholder={ownState && `${ownState} in your own state`}
        {...checkedBy('state_code')}
        {...text('state_code')}
        help={
          <>
            <p>
              Use the two-digit GST state code. When a GST number is entered, its first two digits supply this
              code.
            </p>
            {withGst ? fieldLink('gstin', 'Go to GST number') : fieldLink('state_code', 'Go to state code')}
          </>
        }
      />
      {!beside && (
        <>
          <TextField
            label="Phone"
            type="tel"
            maxLength={16}
            {...checkedBy('phone')}
            {...text('phone')}
            onChange={({ target }) => onChange({ phone: target.value.replace(/\D/g, '') })}
          />
          <TextField label="Email" type="email" {...text('email')} />
        </>
      )}
    </>
  );
  // The PAN is put in capitals on its way to the parent. Each licence change sends a copy of the
  // whole map, since a merged patch replaces `licenses` as one value and would otherwise drop the
  // other licences.
  const particulars = (
    <>
      <TextField label="Contact person" maxLength={60} {...text('contact_person')} />
      <TextField
        label="Other phone"
        type="tel"
        maxLength={20}
        title="An office or residence phone, with its STD code"
        {...text('alternate_phone')}
      />
      <Field
        label="Transport"
        name={nameOf('default_transport')}
        help="The transport this party's goods usually go by. A bill for the party starts with it when its transport is empty."
      >
        <ReferenceOptionInput
          kind="transport_name"
          maxLength={60}
          value={address.default_transport}
          onValueChange={default_transport => onChange({ default_transport })}
        />
      </Field>
      {withGst && (
        <TextField
          label="GST number"
          maxLength={15}
          {...checkedBy('gstin')}
          {...text('gstin')}
          {...doubtProps(registering ? gstinDoubt(address.gstin) : '')}
          onChange={({ target }) => {
            remember('gstin');
            // With "37abc" typed and the state code 36, this gives "37ABC" and 37. With only "3"
            // typed, the code stays 36.
            const typed = gstinWithStateCode(target.value, address.state_code);
            // `before` is the last whole number and not the last keystroke, so that a correction
            // made letter by letter is still compared with a complete one. It is read before the
            // next line sets the new one.
            const gstins = { before: wholeGstin, now: typed.gstin };
            // A half-typed number yields no PAN and leaves the remembered one alone.
            if (panOfGstin(typed.gstin)) setWholeGstin(typed.gstin);
            // The three values go up in one patch, so the parent doesn't see a new GSTIN with the
            // old state code or PAN.
            onChange({ ...typed, pan: correctedPan(address.pan, gstins) });
          }}
          help={
            <>
              <p>
                Leave this blank for an unregistered address. A GST number entered or changed here needs a
                city or village, street address, and six-digit pincode.
              </p>
              {fieldLink('place', 'Go to city / village')}
            </>
          }
        />
      )}
      <TextField
        label="Address PAN"
        maxLength={10}
        {...checkedBy('pan')}
        {...text('pan')}
        onChange={({ target }) => onChange({ pan: target.value.toUpperCase() })}
      />
      {withAadhaar && (
        <TextField
          label="Aadhaar number"
          inputMode="numeric"
          maxLength={12}
          {...checkedBy('aadhaar')}
          {...text('aadhaar')}
          onChange={({ target }) => {
            // Keeps the row in sight when the number is deleted again, as with the GSTIN.
            remember('aadhaar');
            onChange({ aadhaar: target.value });
          }}
        />
      )}
      {licenceFields(address.licenses).map(({ key, label }) => (
        <TextField
          key={key}
          label={label}
          name={nameOf(`licenses.${key}`)}
          value={address.licenses[key] ?? ''}
          onChange={({ target }) => onChange({ licenses: { ...address.licenses, [key]: target.value } })}
        />
      ))}
    </>
  );
  const sections = (
    <>
      <FieldSection title="Address">{place}</FieldSection>
      <FieldSection title="Contact, tax and licences">{particulars}</FieldSection>
    </>
  );
  return beside ? <div>{sections}</div> : <FieldColumns>{sections}</FieldColumns>;
}
