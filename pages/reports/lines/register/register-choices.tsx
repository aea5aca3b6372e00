/*
 * Shows the fields by which a register is narrowed and writes each change into the search through
 * `patch`. Sales and purchases share one short row of fields, while the representative register
 * has its own with company, product, unit and view. The lists of areas and representatives are
 * read from the lines at hand, and those of companies and products from the known items. Period
 * and bill fields are made once in `RegisterChoices` and handed down.
 */
import { useMemo } from 'react';
import { optionsOf } from '~/kit/choose/options-of';
import { SelectField } from '~/kit/fields/select';
import { SaleBillFields } from '~/kit/filters/sale-bill-fields';
import { CategorySelect } from '~/kit/report/category-choice';
import { PeriodFields, type ReportPeriod } from '~/kit/report/report-period';
import type { SearchPatch } from '~/kit/report/report-search';
import { NamesSelect } from '~/reports/stock/stock-fields';
import { itemNames, type KnownItems } from '~/reports/stock/stock-items';
import { type RegisterLine, registerAreas, registerRepresentatives } from './model';
import { type RegisterKind, type RegisterSearch, registerUnitOptions, registerViewOptions } from './search';

interface RegisterChoicesProps {
  kind: RegisterKind;
  search: RegisterSearch;
  patch: SearchPatch<RegisterSearch>;
  period: ReportPeriod;
  lines: readonly RegisterLine[];
  items: KnownItems;
  categories: readonly { id: string; name: string }[];
}

export function RegisterChoices(props: RegisterChoicesProps) {
  const { kind, search, patch, period, lines, categories } = props;
  const { category, area, at } = search;
  // Goes through all lines, which can be very many, so the list is kept until `lines` itself is
  // replaced.
  const areas = useMemo(() => registerAreas(lines), [lines]);
  // The period takes the focus for purchases, where it is the first field. Sales begin with the
  // category and the third register with its representative. When `at` is set, none of them takes
  // it.
  const periodFields = (
    <PeriodFields prefix="register" period={period} patch={patch} autoFocus={kind === 'purchases' && !at} />
  );
  // Empties `sel` in the same patch as the change, so no state in between has the new filter with
  // the old selection.
  const saleBills = (
    <SaleBillFields
      prefix="register"
      search={search}
      onChange={change => void patch({ ...change, sel: [] })}
    />
  );
  if (kind === 'representative') {
    return <RepresentativeChoices {...props} periodFields={periodFields} saleBills={saleBills} />;
  }
  return (
    <>
      {kind === 'sales' && (
        <CategorySelect
          id="register-category"
          value={category}
          categories={categories}
          all
          autoFocus={!at}
          onChange={value => void patch({ category: value })}
        />
      )}
      {periodFields}
      {kind === 'sales' && saleBills}
      <NamesSelect
        label="Area"
        options={areas}
        value={area}
        onChange={value => void patch({ area: value })}
      />
    </>
  );
}

interface RepresentativeChoicesProps extends RegisterChoicesProps {
  periodFields: React.ReactNode;
  saleBills: React.ReactNode;
}

function RepresentativeChoices(props: RepresentativeChoicesProps) {
  const { search, patch, lines, items, periodFields, saleBills } = props;
  const { rep, mfr, item, units, view, at } = search;
  const known = useMemo(() => registerRepresentatives(lines), [lines]);
  // Put in capitals because `buildRegister` compares it so; "ravi" in the address then selects
  // "RAVI".
  const chosen = rep.toUpperCase();
  // The lines at hand may have none of the chosen representative, for example after a change of
  // period. The name is then added at the end, or the field would hold a value that is missing
  // from its options.
  const representatives = chosen && !known.includes(chosen) ? [...known, chosen] : known;
  const companies = useMemo(() => itemNames(items.items, 'company_name'), [items]);
  // Without a chosen company all products are offered. Choosing companies narrows the list, and
  // the company field below empties `item`, as a product chosen before might no longer be among
  // these options.
  const products = useMemo(
    () =>
      optionsOf(items.items.filter(({ company_name }) => !mfr.length || mfr.includes(company_name.trim()))),
    [items, mfr],
  );
  // `data-autofocus` is an empty text or undefined, not true or false: React writes the attribute
  // for the first and leaves it out for the second.
  return (
    <>
      <SelectField
        id="register-rep"
        label="Rep."
        fieldWidth="12rem"
        data-autofocus={at ? undefined : ''}
        value={chosen}
        options={[
          { value: '', label: '* All' },
          ...representatives.map(name => ({ value: name, label: name })),
        ]}
        onValueChange={value => void patch({ rep: value, sel: [] })}
      />
      {periodFields}
      {saleBills}
      <NamesSelect
        label="Company"
        options={companies}
        value={mfr}
        loading={items.loading}
        onChange={value => void patch({ mfr: value, item: [] })}
      />
      <NamesSelect
        label="Product"
        options={products}
        value={item}
        loading={items.loading}
        onChange={value => void patch({ item: value })}
      />
      <SelectField
        label="Qty in"
        fieldWidth="9.5rem"
        value={units}
        options={registerUnitOptions}
        onValueChange={value => void patch({ units: value, sel: [] })}
      />
      <SelectField
        label="View"
        fieldWidth="11rem"
        value={view}
        options={registerViewOptions}
        onValueChange={value => void patch({ view: value })}
      />
    </>
  );
}
