/** Units by which a value of stock differs from what lies there; most add nothing, since their cost isn't known yet. */
export interface UnvaluedStock {
  /** Neither a price nor a purchase tells what they are worth. */
  unpriced: number;
  /** They came, and their bill didn't. */
  unbilled: number;
  /** They were sold before their bill came. */
  sold_unbilled: number;
  /** They went out, and count until their bill is made. */
  gone_unbilled: number;
}
