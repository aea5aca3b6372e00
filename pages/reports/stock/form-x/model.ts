/*
 * Works out the four particulars of the form: formXDefaults reads the company's recorded ones, and
 * formXInForce lays typed texts over them.
 */
import type { FormXParticulars } from './route';

/** What the form has from the company's particulars. */
export function formXDefaults(company: ReadonlyMap<string, string>): FormXParticulars {
  // A key that isn't recorded and one with spaces alone both become '', which lets the || choices
  // below move on to the next source.
  const of = (key: string) => company.get(key)?.trim() ?? '';
  return {
    owner: of('owner'),
    parent: of('father'),
    address:
      of('form_x_address') || [of('address_1'), of('address_2'), of('place')].filter(Boolean).join(', '),
    place: of('form_x_place') || of('place'),
  };
}

/**
 * Decides field by field, so an emptied field returns to the usual value.
 */
export function formXInForce(typed: FormXParticulars, usual: FormXParticulars): FormXParticulars {
  return {
    owner: typed.owner || usual.owner,
    parent: typed.parent || usual.parent,
    address: typed.address || usual.address,
    place: typed.place || usual.place,
  };
}
