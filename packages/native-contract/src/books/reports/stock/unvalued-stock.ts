/** Units that add nothing to a value of stock, since what they cost isn't known yet. */
export interface UnvaluedStock {
  /** Neither a price nor a purchase tells what they are worth. */
  unpriced: number;
  /** They came, and their bill didn't. */
  unbilled: number;
  /** They were sold before their bill came. */
  sold_unbilled: number;
}
