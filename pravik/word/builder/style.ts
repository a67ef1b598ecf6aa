/*
 * Lets scripts create styles and change their text, paragraph and table formatting, including the
 * parts of a table that a style formats apart. Reading a format gives the script a wrapper around
 * a copy, together with an owner whose `set` writes the changed record back to the style. For the
 * parts of a table there is one more stage: `ApiTableStylePr` keeps a working record of the part,
 * and a change to any of its formats sends the whole record to the style.
 */
import {
  styletype_Character,
  styletype_Numbering,
  styletype_Paragraph,
  styletype_Table,
} from '../../common/base/codes/binary/documentProperties.ts';
import { text, wrapped } from '../../common/builder/arguments.ts';
import { addWrapperMethods, methodFor, Wrapper } from '../../common/builder/wrapper.ts';
import { isFormatStyle } from '../styles/builtInStyles.ts';
import { CStyle } from '../styles/CStyle.ts';
import { CTableStylePr } from '../styles/CTableStylePr.ts';
import type { ConditionalPart } from '../styles/conditionalParts.ts';
import { ApiStyle, private_GetLogicDocument } from './frame.ts';
import { ApiParaPr } from './paraPr.ts';
import { ApiTablePr } from './tablePr.ts';
import { ApiTextPr } from './textPr.ts';

export const styleTypes = {
  paragraph: styletype_Paragraph,
  table: styletype_Table,
  run: styletype_Character,
  numbering: styletype_Numbering,
} as const;

/**
 * Maps the names scripts use to the parts of a style. The lookup below tests for own keys, so a
 * name like "toString" does not hit something inherited from the object.
 */
const parts: Readonly<Record<string, ConditionalPart>> = {
  topLeftCell: 'TableTLCell',
  topRightCell: 'TableTRCell',
  bottomLeftCell: 'TableBLCell',
  bottomRightCell: 'TableBRCell',
  firstRow: 'TableFirstRow',
  lastRow: 'TableLastRow',
  firstColumn: 'TableFirstCol',
  lastColumn: 'TableLastCol',
  bandedColumn: 'TableBand1Vert',
  bandedColumnEven: 'TableBand2Vert',
  bandedRow: 'TableBand1Horz',
  bandedRowEven: 'TableBand2Horz',
  wholeTable: 'TableWholeTable',
};

/** Any other name is that of the whole table. */
const partNamed = (name: string): ConditionalPart => (Object.hasOwn(parts, name) ? parts[name]! : 'TableWholeTable');

/** A part of a table that a style formats apart. What changes in it reaches the style at once. */
export class ApiTableStylePr extends Wrapper {
  /**
   * `Type` keeps the name as the script gave it, even an unknown one, and is resolved to a part
   * again at each write. `TableStylePr` is the working record that the format wrappers share.
   */
  constructor(
    readonly Type: string,
    readonly Style: ApiStyle,
    readonly TableStylePr: CTableStylePr,
  ) {
    super();
  }
}

const part = methodFor<ApiTableStylePr>();
/** One of the records of a part, whose owner sets the part whole. */
function recordOf<Name extends 'TextPr' | 'ParaPr' | 'TablePr'>(own: ApiTableStylePr, name: Name) {
  return {
    record: own.TableStylePr[name],
    owner: {
      set: (record: CTableStylePr[Name]) => {
        // Kept in the working record first, so that the write below carries it along with the
        // other formats: setting the paragraph format after the text format does not lose the
        // latter.
        own.TableStylePr[name] = record;
        // The setter's name is put together from the part: "firstRow" leads to
        // `Set_TableFirstRow`. The style gets a copy, so later changes to the working record do
        // not reach it unnoticed.
        own.Style.Style[`Set_${partNamed(own.Type)}`](own.TableStylePr.Copy());
      },
    },
  };
}

addWrapperMethods('ApiTableStylePr', ApiTableStylePr, 'tableStylePr', {
  GetType: part([], ({ Type }) => Type),
  GetTextPr: part([], (own) => {
    const { record, owner } = recordOf(own, 'TextPr');
    return new ApiTextPr(record, owner);
  }),
  GetParaPr: part([], (own) => {
    const { record, owner } = recordOf(own, 'ParaPr');
    return new ApiParaPr(record, owner);
  }),
  GetTablePr: part([], (own) => {
    const { record, owner } = recordOf(own, 'TablePr');
    return new ApiTablePr(record, owner);
  }),
});

const style = methodFor<ApiStyle>();
addWrapperMethods('ApiStyle', ApiStyle, 'style', {
  GetName: style([], ({ Style }) => Style.Name ?? ''),
  SetBasedOn: style(
    [wrapped([ApiStyle])],
    ({ Style }, { Style: base }) => {
      // Nothing inherits from itself.
      for (let one: CStyle | null = base; one; one = private_GetLogicDocument().Styles?.Get(one.BasedOn) ?? null)
        if (one === Style) return false;
      // Reached only if the chain above the new base does not contain this style. With B based on
      // A, basing A on B is refused, because the walk from B arrives at A; a loop would otherwise
      // never end.
      Style.Set_BasedOn(base.Id);
      return true;
    },
    { refused: false },
  ),
  GetTextPr: style(
    [],
    ({ Style }) => new ApiTextPr(Style.TextPr.Copy(), { set: (textPr) => Style.Set_TextPr(textPr) }),
  ),
  GetParaPr: style(
    [],
    ({ Style }) => new ApiParaPr(Style.ParaPr.Copy(), { set: (paraPr) => Style.Set_ParaPr(paraPr) }),
  ),
  GetTablePr: style(
    [],
    ({ Style }) => new ApiTablePr(Style.TablePr.Copy(), { set: (tablePr) => Style.Set_TablePr(tablePr) }),
  ),
  GetConditionalTableStyle: style([text('wholeTable')], (own, name) => {
    // A part that the style does not format yet starts from an empty record.
    const { Style } = own;
    // Whoever only asks leaves the style as it is.
    return new ApiTableStylePr(name, own, Style.parts?.[partNamed(name)]?.Copy() ?? new CTableStylePr());
  }),
});

export function findStyle(name: string): CStyle | null {
  const styles = private_GetLogicDocument().Styles!;
  return styles.Get(styles.GetStyleIdByName(name));
}

/** A style with a name. One that had it before gives way, and all that used it take the new one. */
export function createStyle(name: string, type: number): ApiStyle {
  const styles = private_GetLogicDocument().Styles!;
  const old = findStyle(name);
  // The spelling of the replaced style's name is kept where there was one.
  const made = new CStyle(old?.Name ?? name, null, null, type);
  made.Set_QFormat(true);
  made.Set_UiPriority(1);
  // A name that belongs to the built-in styles does not count as custom.
  made.Custom = !isFormatStyle(name);
  styles.Add(made);
  if (old) {
    // The order matters: the new style is added first so that references have a target, then they
    // are moved to its id, and only then does the old one go, when nothing should point to it any
    // more.
    styles.RemapIdReferences(old.Id, made.Id);
    styles.Remove(old.Id);
  }
  // Comes last, when the old style has left the collection and the new one is in it.
  styles.UpdateDefaultStyleLinks();
  return new ApiStyle(made);
}
