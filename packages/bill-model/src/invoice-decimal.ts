/** An exact fraction. What money is worth in a bill is defined by it; `amounts` has a quick way to the same. */
export class InvoiceDecimal {
  private constructor(
    private readonly numerator: bigint,
    /** Always positive. */
    private readonly denominator: bigint,
  ) {}

  /** Reads the number as it is written, so that 1.005 is 1005/1000 and not the binary value just below it. */
  static from(value: number): InvoiceDecimal {
    if (!Number.isFinite(value)) throw new Error('Invoice amounts must be finite');
    const [mantissa = '', exponent = '0'] = String(value).toLowerCase().split('e');
    const [whole = '', fraction = ''] = mantissa.split('.');
    const digits = BigInt(whole + fraction);
    const scale = fraction.length - Number(exponent);
    return scale < 0
      ? new InvoiceDecimal(digits * 10n ** BigInt(-scale), 1n)
      : new InvoiceDecimal(digits, 10n ** BigInt(scale));
  }

  add(other: InvoiceDecimal): InvoiceDecimal {
    return new InvoiceDecimal(
      this.numerator * other.denominator + other.numerator * this.denominator,
      this.denominator * other.denominator,
    );
  }

  multiply(other: InvoiceDecimal): InvoiceDecimal {
    return new InvoiceDecimal(this.numerator * other.numerator, this.denominator * other.denominator);
  }

  divide(other: InvoiceDecimal): InvoiceDecimal {
    if (other.numerator === 0n) throw new Error('Invoice divisor must be nonzero');
    const sign = other.numerator < 0n ? -1n : 1n;
    return new InvoiceDecimal(
      sign * this.numerator * other.denominator,
      sign * this.denominator * other.numerator,
    );
  }

  /** Halves go away from zero. */
  round(places = 2): number {
    const negative = this.numerator < 0n;
    const scaled = (negative ? -this.numerator : this.numerator) * 10n ** BigInt(places);
    const half = (scaled % this.denominator) * 2n >= this.denominator ? 1n : 0n;
    const rounded = scaled / this.denominator + half;
    return Number(`${negative && rounded ? '-' : ''}${rounded}e-${places}`);
  }
}
