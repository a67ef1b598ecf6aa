/*
 * Builds one menu class for each kind of element from a type number and a list of field names. A
 * new object takes its abilities from the base class, then its type, then its own fields, which
 * the element fills in last. The interface reads them with `get_` methods and states its wishes
 * with `put_` methods, which store the value and leave `Action` alone.
 */
import { CMathMenuBase, type ShownElement } from './CMathMenuBase.ts';
import { c_oKweMathInterfaceType as types } from './mathInterface.ts';

type Fields = Readonly<Record<string, unknown>>;

/** Each field has a getter, and a setter by which the interface says what it wants. */
type Accessors<F extends Fields> = {
  /**
   * These are plain methods, not property accessors: `FractionType` gives `get_FractionType()`
   * beside the field itself.
   */
  [Name in keyof F & string as `get_${Name}`]: () => F[Name] | undefined;
} & {
  [Name in keyof F & string as `put_${Name}`]: (value: F[Name]) => void;
};

/**
 * The compiler takes these members from `F`, while at run time they come from the list of names. A
 * field left out of that list would compile, yet have no `get_` or `put_` method.
 */
type ElementMenu<F extends Fields> = CMathMenuBase & { [Name in keyof F]: F[Name] | undefined } & Accessors<F>;

/** Declares the menu object of a kind of elements. Without an element its fields are unset, or as given. */
function menuOf<F extends Fields>(
  type: number,
  names: readonly (keyof F & string)[],
  alone: Partial<F> = {},
): new (
  element?: ShownElement | null,
) => ElementMenu<F> {
  class Menu extends CMathMenuBase {
    constructor(element?: ShownElement | null) {
      super(element);
      this.Type = type;
      // Every listed field becomes a property of the object, even when its value is undefined.
      for (const name of names) Object.assign(this, { [name]: alone[name] });
      // Has to come after the loop, which would otherwise overwrite the element's values with the
      // lone ones.
      if (element) Object.assign(this, element.getMenuFields());
    }
  }
  for (const name of names) {
    // The methods sit on the prototype and reach the field through `this`, so all objects of a
    // kind share them.
    Object.assign(Menu.prototype, {
      [`get_${name}`](this: Record<string, unknown>): unknown {
        return this[name];
      },
      [`put_${name}`](this: Record<string, unknown>, value: unknown): void {
        this[name] = value;
      },
    });
  }
  return Menu as unknown as new (
    element?: ShownElement | null,
  ) => ElementMenu<F>;
}

export const CMathMenuFraction = menuOf<{ FractionType: number }>(types.Fraction, ['FractionType']);
export const CMathMenuScript = menuOf<{ ScriptType: number }>(types.Script, ['ScriptType']);
export const CMathMenuRadical = menuOf<{ HideDegree: boolean }>(types.Radical, ['HideDegree']);
/**
 * An object made without an element says that the place of the limits cannot be changed; the other
 * fields stay undefined.
 */
export const CMathMenuNary = menuOf<{
  LimLoc: number;
  HideUpper: boolean;
  HideLower: boolean;
  bCanChangeLimLoc: boolean;
}>(types.LargeOperator, ['LimLoc', 'HideUpper', 'HideLower', 'bCanChangeLimLoc'], { bCanChangeLimLoc: false });
/**
 * Without an element the brackets count as holding a single argument.
 */
export const CMathMenuDelimiter = menuOf<{
  HideBegOper: boolean;
  HideEndOper: boolean;
  Grow: boolean;
  MatchBrackets: boolean;
  bSingleArgument: boolean;
}>(types.Delimiter, ['HideBegOper', 'HideEndOper', 'Grow', 'MatchBrackets', 'bSingleArgument'], {
  bSingleArgument: true,
});
export const CMathMenuAccent = menuOf<{ Accent: number }>(types.Accent, ['Accent']);
export const CMathMenuBorderBox = menuOf<{
  HideTop: boolean;
  HideBottom: boolean;
  HideLeft: boolean;
  HideRight: boolean;
  HideHor: boolean;
  HideVer: boolean;
  HideTopLTR: boolean;
  HideTopRTL: boolean;
}>(types.BorderBox, [
  'HideTop',
  'HideBottom',
  'HideLeft',
  'HideRight',
  'HideHor',
  'HideVer',
  'HideTopLTR',
  'HideTopRTL',
]);
export const CMathMenuBar = menuOf<{ Pos: number }>(types.Bar, ['Pos']);
/**
 * A box adds no fields: its type is all that sets it apart from the base menu.
 */
export const CMathMenuBox = menuOf<Fields>(types.Box, []);
export const CMathMenuLimit = menuOf<{ Pos: number }>(types.Limit, ['Pos']);
export const CMathMenuGroupCharacter = menuOf<{ Pos: number; bCanChangePos: boolean }>(types.GroupChar, [
  'Pos',
  'bCanChangePos',
]);
export const CMathMenuMatrix = menuOf<{
  MatrixAlign: number;
  ColumnAlign: number;
  RowRule: number;
  RowGap: number;
  ColumnRule: number;
  ColumnGap: number;
  HidePlaceholder: boolean;
}>(types.Matrix, ['MatrixAlign', 'ColumnAlign', 'RowRule', 'RowGap', 'ColumnRule', 'ColumnGap', 'HidePlaceholder']);
export const CMathMenuEqArray = menuOf<{ BaseJc: number; RowRule: number; RowGap: number }>(types.EqArray, [
  'BaseJc',
  'RowRule',
  'RowGap',
]);
