/*
 * Starts an engine and fills it through its API with just enough books to trade in, then gives
 * tests short ways to read and change them. `open` creates the books first, because `addAccount`
 * and `addProduct` look up the ids of account types and categories there. Both of these save
 * through `write`, while `state` lends `read` to `shopFigures`.
 */
import type { RunningEngine } from '../engine/testing/launch-engine';
import { startEngine } from '../engine/testing/test-engine';
import { blankAddress } from '../pages/masters/account-addresses';
import { blankAccount } from '../pages/masters/account-entry/account-patch';
import { shopFigures } from './shop-figures';

/** A shop for pesticides with one customer, one supplier and one product. */
export class Shop {
  constructor(readonly engine: RunningEngine) {}

  static async open(): Promise<Shop> {
    const engine = await startEngine();
    const shop = new Shop(engine);
    await engine.call('POST', '/api/zarvo/onboarding/books', { categories: ['PESTICIDES'] });
    await shop.addAccount('Ravi Kumar', 'Customer');
    await shop.addAccount('Vindhya Chemicals', 'Supplier');
    await shop.addProduct('NEEM GOLD', 'NG1', { sale_price: 118, mrp: 150 });
    return shop;
  }

  /** Adds a pesticide in bottles of a litre; the prices include GST of 18%. */
  async addProduct(name: string, sku: string, prices: { sale_price: number; mrp: number }): Promise<void> {
    // Takes the first category listed, without looking at its name.
    const [category] = await this.records('item_categories');
    // The group gets the SKU without its last character and the item the whole: `NG1` gives `NG`
    // and `NG1`. A sale price of 118 is 100 before GST.
    await this.write('stock-groups', {
      sku: sku.slice(0, -1),
      name,
      company_name: '',
      technical_name: '',
      hsn: '3808',
      gst_rate: 18,
      category: category?.id,
      manufacturer_name: '',
      manufacturer_short_name: '',
      cib_registration_number: '',
      cib_registration_date: '',
      items: [
        {
          packing_label: '1LTR',
          sku,
          pieces_per_case: 0,
          register_page: '',
          price: 80,
          purchase_price: 90,
          alternate_sale_price: null,
          ...prices,
        },
      ],
    });
  }

  async addAccount(name: string, type: string): Promise<void> {
    // The type comes as a name, but the account is saved with its id.
    const types = await this.records('account_types');
    await this.write('accounts', {
      ...blankAccount,
      legal_name: name,
      city: 'Guntur',
      account_type: types.find(one => one.name === type)?.id,
      addresses: [{ ...blankAddress, place: 'Guntur', state: 'Andhra Pradesh', state_code: '37' }],
    });
  }

  async records(collection: string): Promise<Record<string, string>[]> {
    return (await this.engine.call('GET', `/api/collections/${collection}/records`)).body.items;
  }

  // biome-ignore lint/suspicious/noExplicitAny: a test reads what it expects.
  async read(path: string): Promise<any> {
    return (await this.engine.call('GET', `/api/zarvo/${path}`)).body;
  }

  async write(path: string, body: object, method: 'POST' | 'PUT' = 'POST'): Promise<void> {
    const { status, body: answer } = await this.engine.call(method, `/api/zarvo/${path}`, body);
    // Stops a test at the refused write, with the answer as the message, instead of at a wrong
    // figure later.
    if (status >= 400) throw new Error(JSON.stringify(answer));
  }

  /** Reads the units on hand, and what the parties owe: below zero what the shop owes them. */
  state() {
    // These keys return in the result beside `stock` and `difference`: owing the supplier 90 gives
    // `supplier: -90`.
    return shopFigures(path => this.read(path), {
      customer: 'Ravi Kumar',
      supplier: 'Vindhya Chemicals',
    });
  }
}
