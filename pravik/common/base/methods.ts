// A large class is spread over files: each holds a group of methods in which `this` is the whole class.

/** Declares a group of methods of the class `T`. */
export function methodsOf<T extends object>(): <M extends object>(methods: M & ThisType<T>) => M {
  return (methods) => methods;
}

/** What a class gains from its groups: the intersection of them all. Some classes have more groups than a plain recursion can count. */
export type MethodsIn<Groups extends readonly object[], Found = unknown> = Groups extends readonly [
  infer First,
  ...infer Rest extends readonly object[],
]
  ? MethodsIn<Rest, Found & First>
  : Found;

/** The same for a class whose base has some of the methods already: those keep the base's declaration. */
export type MethodsBeyond<Base, Groups extends readonly object[]> = Omit<MethodsIn<Groups>, keyof Base>;

/** Some methods of a group, for a class that does only these in the same way. */
export const pickMethods = <Group extends object, Name extends keyof Group>(
  group: Group,
  names: readonly Name[],
): Pick<Group, Name> => Object.fromEntries(names.map((name) => [name, group[name]])) as Pick<Group, Name>;

// biome-ignore lint/complexity/noBannedTypes: any class, whatever its constructor takes
type AnyClass = Function & { prototype: object };

/** Puts the groups on the class. A name that is defined twice throws: one of the two would be lost. */
export function addMethods({ name: className, prototype }: AnyClass, groups: readonly object[]): void {
  // Thousands of methods are added when an editor starts, and engines describe the whole object anew for each. One that
  // has lost a property is kept as a table instead, until it is used.
  const place = { configurable: true, value: null };
  const places = ['first place', 'second place'];
  for (const name of places) Object.defineProperty(prototype, name, place);
  for (const name of places) Reflect.deleteProperty(prototype, name);
  for (const group of groups) {
    for (const name of Object.keys(group)) {
      if (Object.hasOwn(prototype, name)) throw new Error(`${className}.${name} is defined twice`);
      const property = Object.getOwnPropertyDescriptor(group, name)!;
      property.enumerable = false;
      Object.defineProperty(prototype, name, property);
    }
  }
}
