// The objects in which settings travel between the engine and the interface. The interface reads and fills them by
// accessors alone, under two sets of names: `get_Width` and `put_Width`, `kwe_getWidth` and `kwe_putWidth`.

type Getters<Values> = {
  [Name in keyof Values & string as `get_${Name}` | `kwe_get${Capitalize<Name>}`]: () => Values[Name];
};
type Setters<Values> = {
  [Name in keyof Values & string as `put_${Name}` | `kwe_put${Capitalize<Name>}`]: (value: Values[Name]) => void;
};

/**
 * The base class of an object of settings, from the values that a new one has:
 * `class kwe_CPaddings extends interfaceRecord({ Left: null as number | null, … }) {}`.
 */
export function interfaceRecord<Values extends object>(
  initial: Values,
): new () => Values & Getters<Values> & Setters<Values> {
  class Base {
    constructor() {
      Object.assign(this, initial);
    }
  }
  for (const name of Object.keys(initial)) {
    const upper = name[0]!.toUpperCase() + name.slice(1);
    const get = {
      writable: true,
      value(this: Record<string, unknown>) {
        return this[name];
      },
    };
    const put = {
      writable: true,
      value(this: Record<string, unknown>, value: unknown) {
        this[name] = value;
      },
    };
    Object.defineProperties(Base.prototype, {
      [`get_${name}`]: get,
      [`kwe_get${upper}`]: get,
      [`put_${name}`]: put,
      [`kwe_put${upper}`]: put,
    });
  }
  return Base as unknown as new () => Values & Getters<Values> & Setters<Values>;
}
