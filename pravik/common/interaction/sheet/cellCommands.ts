/*
 * Translates commands made for cells into changes of shapes and their text. Setters turn a cell
 * value into a drawing value and pass it through `formatShapes` or `formatTexts`, which open the
 * step to undo; values without a counterpart are refused before that, so they leave no empty step.
 * Getters go the other way and answer null when the selected shapes disagree. The methods are
 * mixed into `SheetDrawingsController`, so `this` is the controller with its selection.
 */
import type { HyperlinkSettings } from '../../../word/fields/hyperlinkSettings.ts';
import type { kwe_CParagraphProperty } from '../../../word/interface/paragraphRecords.ts';
import type { Paragraph } from '../../../word/paragraph/Paragraph.ts';
import {
  nVertTThorz,
  nVertTTvert,
  nVertTTvert270,
  VERTICAL_ANCHOR_TYPE_BOTTOM,
  VERTICAL_ANCHOR_TYPE_CENTER,
  VERTICAL_ANCHOR_TYPE_TOP,
} from '../../base/codes/binary/presentationBinary.ts';
import { c_oKweVAlign } from '../../base/codes/cellFormatting.ts';
import { c_oKweFill } from '../../base/codes/drawing.ts';
import {
  historydescription_Spreadsheet_ParaApply,
  historydescription_Spreadsheet_SetCellBackgroundColor,
  historydescription_Spreadsheet_SetCellHyperlinkAdd,
  historydescription_Spreadsheet_SetCellHyperlinkModify,
  historydescription_Spreadsheet_SetCellTextColor,
  historydescription_Spreadsheet_SetCellVertAlign,
} from '../../base/codes/historyDescriptions.ts';
import { vertalign_Baseline, vertalign_SubScript, vertalign_SuperScript } from '../../base/codes/textFormatting.ts';
import { methodsOf } from '../../base/methods.ts';
import { CreateUniFillByUniColor } from '../../format/fills/createFill.ts';
import { kwe_CFillSolid, kwe_CShapeFill } from '../../format/interface/fills.ts';
import { CorrectUniColor, type kwe_CColor } from '../../format/interface/kwe_CColor.ts';
import { kwe_CShapeProperty } from '../../format/interface/shapeProperties.ts';
import { CTextPr } from '../../formatting/text/CTextPr.ts';
import { ParaTextPr } from '../../formatting/text/ParaTextPr.ts';
import { CShape } from '../../shapes/objects/CShape.ts';
import { CHyperlinkProperty } from '../CHyperlinkProperty.ts';
import { leavesOf } from '../commands/drawingTraits.ts';
import type { SheetDrawingsController } from './SheetDrawingsController.ts';

/**
 * Several alignments share the centre, so this table can't simply be turned round for reading. An
 * alignment that is not listed gives undefined and is refused.
 */
const anchors: Readonly<Record<number, number | undefined>> = {
  [c_oKweVAlign.Bottom]: VERTICAL_ANCHOR_TYPE_BOTTOM,
  [c_oKweVAlign.Center]: VERTICAL_ANCHOR_TYPE_CENTER,
  [c_oKweVAlign.Dist]: VERTICAL_ANCHOR_TYPE_CENTER,
  [c_oKweVAlign.Just]: VERTICAL_ANCHOR_TYPE_CENTER,
  [c_oKweVAlign.Top]: VERTICAL_ANCHOR_TYPE_TOP,
};
/**
 * Keyed by the angle in degrees; 45, for instance, gives undefined, which `setCellAngle` refuses.
 */
const directions: Readonly<Record<number, number | undefined>> = {
  0: nVertTThorz,
  [-90]: nVertTTvert,
  90: nVertTTvert270,
};

/** What all shapes among some drawings say of themselves alike. */
function commonOf(drawings: Parameters<typeof leavesOf>[0], ask: (shape: CShape) => number): number | null {
  // Leaves that are not shapes have no say. Answers of centre and centre give centre, top and
  // centre give null, and so does a selection without shapes.
  const [first, ...others] = leavesOf(drawings).flatMap((leaf) => (leaf instanceof CShape ? [ask(leaf)] : []));
  return first !== undefined && others.every((answer) => answer === first) ? first : null;
}

/** The link of a sheet's command, as far as drawings take it. */
export interface SheetLink {
  /**
   * Without a text, a new link shows its address or place, and an existing link is given null.
   */
  readonly text?: string | null;
  readonly hyperlinkModel: {
    readonly Hyperlink?: string | null;
    readonly Tooltip?: string | null;
    getLocation(): string | null;
  };
}

/** What formats cells formats the selected drawings and their text instead, each time as one step to undo. */
export const cellCommands = methodsOf<SheetDrawingsController>()({
  formatTexts(description: number, textPr: Partial<CTextPr>): boolean {
    // `ParaTextPr` carries just the properties given here, so a command names only what it wants
    // to change.
    return this.changeDrawings(description, () => void this.paragraphAdd(new ParaTextPr(textPr)));
  },

  setCellTextColor(color: kwe_CColor): boolean {
    // The colour of text is applied as a fill, so the cell colour is converted to one first.
    const Unifill = CreateUniFillByUniColor(CorrectUniColor(color, null)!);
    return this.formatTexts(historydescription_Spreadsheet_SetCellTextColor, { Unifill });
  },

  formatShapes(description: number, values: Partial<kwe_CShapeProperty>): boolean {
    // The values are laid over a fresh record, so whatever the caller leaves out stays as the
    // constructor made it.
    return this.changeDrawings(description, () =>
      this.applyDrawingProps(Object.assign(new kwe_CShapeProperty(), values)),
    );
  },

  /** A `c_oKweVAlign`. */
  setCellVertAlign(align: number): boolean {
    const verticalTextAlign = anchors[align];
    // Compared with undefined and not tested for truth, so that an anchor whose code is zero would
    // still pass.
    if (verticalTextAlign === undefined) return false;
    return this.formatShapes(historydescription_Spreadsheet_SetCellVertAlign, { verticalTextAlign });
  },
  /** The `c_oKweVAlign` that the selected shapes have in common. */
  getCellVertAlign(): number | null {
    // A shape that sets no anchor counts as top, and so agrees with one that is set to top.
    const anchor = commonOf(this.getSelectedArray(), (shape) => shape.getBodyPr().anchor ?? VERTICAL_ANCHOR_TYPE_TOP);
    const { Bottom, Center, Top } = c_oKweVAlign;
    // Only these three are tried, so shapes set by `Just` or `Dist` are reported as `Center`. A
    // null from `commonOf` matches none of them and stays null.
    return [Bottom, Center, Top].find((align) => anchors[align] === anchor) ?? null;
  },
  /** Text runs across, or with a quarter turn down or up. */
  setCellAngle(angle: number): boolean {
    const vert = directions[angle];
    return vert !== undefined && this.formatShapes(historydescription_Spreadsheet_SetCellVertAlign, { vert });
  },
  /** The turn that the texts of the selected shapes have in common, in degrees. */
  getCellAngle(): number | null {
    // Text without a direction of its own counts as horizontal, which makes the answer 0 degrees.
    const vert = commonOf(this.getSelectedArray(), (shape) => shape.getBodyPr().vert ?? nVertTThorz);
    return [0, 90, -90].find((angle) => directions[angle] === vert) ?? null;
  },
  setCellBackgroundColor(color: kwe_CColor | null): boolean {
    const fill = new kwe_CShapeFill();
    // A null colour is a command too: it takes the fill away instead of leaving it as it was.
    fill.type = color ? c_oKweFill.FILL_TYPE_SOLID : c_oKweFill.FILL_TYPE_NOFILL;
    if (color) fill.fill = Object.assign(new kwe_CFillSolid(), { color });
    return this.formatShapes(historydescription_Spreadsheet_SetCellBackgroundColor, { fill });
  },

  /** Applies what is set in a record of paragraphs. The caller has opened the step to undo. */
  paraApplyCallback(record: kwe_CParagraphProperty): void {
    // Drops only what is undefined. Zero, false and null are kept, since they are values to apply:
    // `{ Left: 0, Right: undefined }` becomes `{ Left: 0 }`.
    const given = <T extends object>(values: T): Partial<T> =>
      Object.fromEntries(Object.entries(values).filter(([, value]) => value !== undefined)) as Partial<T>;
    const { Ind, Spacing, Jc, RtlDirection, Superscript, Subscript, Strikeout, DStrikeout } = record;
    if (Ind) this.commandTexts('SetParagraphIndent', given(Ind));
    if (RtlDirection !== undefined) this.commandTexts('SetParagraphBidi', RtlDirection);
    if (Jc !== undefined) this.commandTexts('SetParagraphAlign', Jc);
    // `Spacing` has to be an object, even an empty one, because `Object.entries` throws on
    // undefined. When nothing in it is set, no command is sent.
    if (Object.keys(given(Spacing)).length) this.commandTexts('SetParagraphSpacing', given(Spacing));
    const paragraphs: Paragraph[] = [];
    // The command collects paragraphs in the array passed to it. Tabs and bullets are set by
    // methods of the paragraph, so they are applied one by one below.
    this.commandTexts('GetCurrentParagraph', false, paragraphs);
    for (const paragraph of paragraphs) {
      if (record.Tabs) paragraph.ChangeTabs(record.Tabs);
      if (record.DefaultTab !== undefined) paragraph.SetParagraphDefaultTabSize(record.DefaultTab);
      if (record.Bullet) paragraph.ChangeBullet(record.Bullet);
    }
    const textPr = new CTextPr();
    // Subscript wins when both are true. The baseline returns only if one is expressly false and
    // neither is true; if both are undefined, the position of the text is left alone.
    if (Subscript) textPr.VertAlign = vertalign_SubScript;
    else if (Superscript) textPr.VertAlign = vertalign_SuperScript;
    else if (Superscript === false || Subscript === false) textPr.VertAlign = vertalign_Baseline;
    // The two strikeouts exclude each other, and the order of these lines decides. With both true,
    // the double one is written last and clears the single one; with `DStrikeout` false, a single
    // one just set remains.
    if (Strikeout !== undefined) Object.assign(textPr, { Strikeout, DStrikeout: false });
    if (DStrikeout !== undefined) Object.assign(textPr, { DStrikeout, ...(DStrikeout && { Strikeout: false }) });
    const { SmallCaps, AllCaps, TextSpacing } = record;
    // Capitals follow the same pattern: with both true, `AllCaps` wins and `SmallCaps` ends false,
    // while `AllCaps` false leaves small capitals standing.
    if (SmallCaps !== undefined) Object.assign(textPr, { SmallCaps, Caps: false });
    if (AllCaps !== undefined) Object.assign(textPr, { Caps: AllCaps, ...(AllCaps && { SmallCaps: false }) });
    if (TextSpacing !== undefined) textPr.Spacing = TextSpacing;
    // Properties left undefined are removed first, so that the text keeps its own formatting for
    // them.
    this.paragraphAdd(new ParaTextPr(given(textPr)));
  },
  applyParagraphProps(record: kwe_CParagraphProperty): boolean {
    // Opens the step that `paraApplyCallback` relies on, so all parts of the record are undone
    // together.
    return this.changeDrawings(historydescription_Spreadsheet_ParaApply, () => this.paraApplyCallback(record));
  },

  /** Gives the text with the cursor, or else the one selected drawing, a link. */
  insertHyperlink({ text = null, hyperlinkModel: model }: SheetLink): boolean {
    const place = model.getLocation();
    // An address goes before a place in the document. A place is marked by a leading sign:
    // `Sheet2!B3` becomes `#Sheet2!B3`. With neither there is nothing to link to, and no step is
    // opened.
    const Value = model.Hyperlink || (place ? `#${place}` : '');
    if (!Value) return false;
    const settings = new CHyperlinkProperty({ Value, ToolTip: model.Tooltip ?? '' });
    const target = this.getTargetDocContent();
    // With a cursor in text, the link around the cursor counts; otherwise that of the selected
    // drawing. The answer decides the shown text, the name of the step and, in text, whether a
    // link is changed or added.
    const isChanged = Boolean(target ? target.IsCursorInHyperlink() : this.hyperlinkCheck());
    // A new link shows where it leads, without the sign for places.
    settings.put_Text(text ?? (isChanged ? null : model.Hyperlink || place));
    // A drawing takes its link through `hyperlinkModify` whether or not it had one; only text
    // tells adding from changing.
    const apply = (link: HyperlinkSettings): void => {
      if (!target) this.hyperlinkModify(link);
      else if (isChanged) target.ModifyHyperlink(link);
      else target.AddHyperlink(link);
    };
    return this.changeDrawings(
      isChanged
        ? historydescription_Spreadsheet_SetCellHyperlinkModify
        : historydescription_Spreadsheet_SetCellHyperlinkAdd,
      () => apply(settings),
    );
  },
});
