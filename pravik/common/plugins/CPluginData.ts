/** One message between an editor and a plug-in: named values that survive as text. */
export class CPluginData {
  private values: Record<string, unknown> = {};

  setAttribute(name: string, value: unknown): this {
    this.values[name] = value;
    return this;
  }
  getAttribute(name: string): unknown {
    return Object.hasOwn(this.values, name) ? this.values[name] : undefined;
  }

  serialize(): string {
    return JSON.stringify(this.values);
  }
  /** Takes what a text holds; nothing for one that is no message. */
  deserialize(text: string): this {
    try {
      this.wrap(JSON.parse(text));
    } catch {
      this.values = {};
    }
    return this;
  }
  wrap(values: unknown): this {
    this.values = typeof values === 'object' && values !== null ? (values as Record<string, unknown>) : {};
    return this;
  }
  toObject(): Readonly<Record<string, unknown>> {
    return this.values;
  }
}

/** A message to a plug-in. */
export const message = (guid: string, type: string, values: Readonly<Record<string, unknown>> = {}): CPluginData =>
  new CPluginData().wrap({ guid, type, ...values });
