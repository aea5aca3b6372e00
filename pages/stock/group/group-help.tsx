import { keyText } from '~/runtime/keyboard/key-text';

export const GROUP_HELP = (
  <>
    <p>
      A group is one product in all its packings. Its company, technical name, category, GST rate, HSN code
      and registration are typed once; each packing has a code and prices of its own.
    </p>
    <p>
      A change of the shared values reaches every packing. Saved bills keep the tax they were billed at.
      Opening stock is entered by batch in Opening Stock (3 G); {keyText('openingStock')} goes there.
    </p>
    <p>
      {keyText('new')} adds a packing, {keyText('delete')} deletes one or keeps it after all, and{' '}
      {keyText('save')} saves the group with all its packings. {keyText('alternatives')} lists what can stand
      in for the packing, {keyText('mergeItem')} merges a duplicate into another item. A sale price cannot be
      above the MRP. Saved, a new product stands there to be looked at, and {keyText('new')} begins the next
      one until you go into its fields or packings.
    </p>
  </>
);
