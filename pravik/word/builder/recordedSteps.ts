/*
 * Writes what a person did in the editor as lines of script that do it again. The code of a
 * history step picks a row from textSteps; its look, where it has one, notes the document before
 * the command, and its lines are made afterwards from the command's data or from what differs now.
 * Steps in typingSteps are told by the resulting text instead. A row that can't say its step
 * returns no lines, and nameOfStep then offers words for it.
 */
import { c_oKweChartTypeSettings } from '../../common/base/codes/chartTypes.ts';
import { c_oKweFill } from '../../common/base/codes/drawing.ts';
import * as steps from '../../common/base/codes/historyDescriptions.ts';
import { g_dKoef_emu_to_mm, MMToTwips } from '../../common/base/units.ts';
import { type ApiColor, colorOfFill } from '../../common/builder/color.ts';
import { CChartSpace } from '../../common/charts/model/CChartSpace.ts';
import type { CUniFill } from '../../common/format/fills/CUniFill.ts';
import { getParaDrawing } from '../../common/format/shape/getParaDrawing.ts';
import { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import { textBoxPreset } from '../../common/shapes/create/createShape.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { CImageShape } from '../../common/shapes/objects/CImageShape.ts';
import { CShape } from '../../common/shapes/objects/CShape.ts';
import type { CDocument } from '../document/CDocument.ts';
import { wordOfCase } from './cursor.ts';
import { ApiParaPr } from './paraPr.ts';
import { sectionBreaks } from './section.ts';
import { ApiTextPr } from './textPr.ts';
import { wordOf } from './values.ts';

// How a script says what people do: one row for each kind of command.

export interface RecordedStep<Look = unknown> {
  /**
   * As it stands after the command, which is why rows can compare it with what was noted.
   */
  readonly document: CDocument;
  /** What the command was told. */
  readonly data: unknown;
  /** What was noted before it. */
  readonly before: Look;
}

export interface StepLine<Look = never> {
  /** What the line needs to know of the document before the command. */
  look?(document: CDocument): Look;
  /** The lines of the script; without any, only a comment tells of the step. */
  lines(step: RecordedStep<Look>): readonly string[];
}

/**
 * Ties look and lines to one type while a row is written, then drops that type so that rows with
 * different notes fit into one map. Without a look the property is absent, not undefined.
 */
export const row = <Look>(lines: StepLine<Look>['lines'], look?: StepLine<Look>['look']): StepLine =>
  ({ lines, ...(look && { look }) }) as StepLine;

/**
 * JSON serves as script source here, so quotes and line breaks inside strings arrive escaped.
 */
export const literal = (value: unknown): string => JSON.stringify(value);
/**
 * For example, call('AddTable', 3, 2) gives cursor.AddTable(3, 2); with each value written by
 * literal.
 */
export const call = (name: string, ...values: readonly unknown[]): string =>
  `cursor.${name}(${values.map(literal).join(', ')});`;

/** The setters that say a look, each with its arguments. */
type Look = Readonly<Record<string, string>>;
type Getters = Readonly<Record<string, () => unknown>>;

/**
 * A plain colour is one number with red in the highest byte: 0xFF8000 becomes 255, 128, 0. The
 * result is source text already, so it must not go through literal again.
 */
function colorArguments(color: ApiColor): string {
  const { type, value } = color;
  if (type === 'auto') return 'Api.AutoColor()';
  return type === 'theme' ? `Api.ThemeColor(${value})` : [value >> 16, (value >> 8) & 255, value & 255].join(', ');
}

/**
 * Each name is used twice, for the getter that is read here and for the setter that is written
 * into the script, so both must exist. The order is also the order of the lines.
 */
const textNames = [
  'Bold',
  'Italic',
  'Underline',
  'Strikeout',
  'DoubleStrikeout',
  'Caps',
  'SmallCaps',
  'Spacing',
  'Position',
  'VertAlign',
  'FontSize',
  'FontFamily',
  'Highlight',
  'Color',
] as const;

/**
 * Line spacing and shading are missing because their setters take more than one value;
 * paragraphLook adds them.
 */
const paragraphNames = [
  'Jc',
  'IndLeft',
  'IndRight',
  'IndFirstLine',
  'SpacingBefore',
  'SpacingAfter',
  'KeepLines',
  'KeepNext',
  'PageBreakBefore',
  'WidowControl',
  'ContextualSpacing',
] as const;

/**
 * Values are kept as the source text of the setter's arguments, which lets differences compare
 * them as plain strings.
 */
function lookOf(wrapper: ApiTextPr | ApiParaPr, names: readonly string[]): Record<string, string> {
  const getters = wrapper as unknown as Getters;
  return Object.fromEntries(
    names.flatMap((name) => {
      const value = getters[`Get${name}`]!.call(wrapper);
      // A property without a value gets no entry, and so never a line. False and 0 are values and
      // stay.
      if (value === null || value === undefined) return [];
      return [[name, name === 'Color' ? colorArguments(value as ApiColor) : literal(value)]];
    }),
  );
}

/**
 * Without properties the look is empty, and comparing with it as the later state gives no lines.
 */
function textLook(textPr: CTextPr | null): Look {
  return textPr ? lookOf(new ApiTextPr(textPr), textNames) : {};
}

function paragraphLook(document: CDocument): Look {
  // Where the target has no paragraph properties, the look is empty and no setter is written.
  const paraPr = document.onTarget('GetCalculatedParaPr');
  if (!paraPr) return {};
  const own = new ApiParaPr(paraPr);
  const getters = own as unknown as Getters;
  const shading = getters['GetShd']!.call(own) as ApiColor | null;
  // Value and rule belong to one setter, so they are said together or, if either is null, not at
  // all. A value of 240 with the rule "auto" would be written as 240, "auto".
  const line = [getters['GetSpacingLineValue']!.call(own), getters['GetSpacingLineRule']!.call(own)];
  const isSet = line.every((one) => one !== null);
  return {
    ...lookOf(own, paragraphNames),
    ...(isSet && { SpacingLine: line.map(literal).join(', ') }),
    ...(shading && { Shd: `"clear", ${colorArguments(shading)}` }),
  };
}

/**
 * Goes through the later look only: Bold going from false to true gives SetBold(true), but a
 * property that has no value any more gives no line. An empty earlier look makes it say everything
 * in the later one.
 */
const differences = (before: Look, after: Look, target: string): string[] =>
  Object.entries(after)
    .filter(([name, value]) => before[name] !== value)
    .map(([name, value]) => `${target}.Set${name}(${value});`);

const shownText = (document: CDocument): Look => textLook(document.getShownTextPr());

/** What was asked for is said, even where the text looked so before. */
const formatText = row<Look>(({ document, data, before }) => {
  // Without data there is nothing but the change in the document to go by.
  if (!data) return differences(before, shownText(document), 'cursor');
  // A new CTextPr gives the getters something to read and leaves the command's data unchanged.
  const asked = textLook(Object.assign(new CTextPr(), data));
  // One of them takes the other away by itself.
  const { DoubleStrikeout, ...others } = asked;
  // If both strikeouts are asked for, only the line for Strikeout is written, since a later
  // SetDoubleStrikeout could undo it. DoubleStrikeout asked for alone is kept.
  return differences({}, 'Strikeout' in asked ? others : asked, 'cursor');
}, shownText);

/** How deep a paragraph stands in its list. */
const listLevel = (document: CDocument): number | undefined => document.getSelectedParagraphs()[0]?.GetNumPr()?.Lvl;

interface Indented {
  readonly paragraph: Look;
  readonly level: number | undefined;
}
/**
 * Used before and after the command, so that both sides are measured in the same way.
 */
const indented = (document: CDocument): Indented => ({
  paragraph: paragraphLook(document),
  level: listLevel(document),
});
const formatParagraph = row<Indented>(({ document, data, before }) => {
  const { paragraph, level } = indented(document);
  // The data can name the property that the command was about. It is taken out of the old look, so
  // 'Jc' gives a SetJc line even if the paragraph was aligned like this before.
  const old = Object.entries(before.paragraph).filter(([name]) => name !== data);
  // True for a step in either direction, but not for a paragraph that has just joined or left a
  // list, as one of the levels is then undefined.
  const isDeeper = level !== undefined && before.level !== undefined && level !== before.level;
  const { IndLeft: _left, IndFirstLine: _first, ...others } = paragraph;
  return [
    ...(isDeeper ? [call('SetListLevel', level)] : []),
    // The list says how far in its levels stand.
    ...differences(Object.fromEntries(old), isDeeper ? others : paragraph, 'cursor.GetParaPr()'),
  ];
}, indented);

interface Looks {
  readonly text: Look;
  readonly paragraph: Look;
}
/**
 * The command's data isn't needed: text and paragraph are compared separately, because their
 * setters stand on different objects.
 */
const pasteFormatting = row<Looks>(
  ({ document, before }) => [
    ...differences(before.text, shownText(document), 'cursor'),
    ...differences(before.paragraph, paragraphLook(document), 'cursor.GetParaPr()'),
  ],
  (document) => ({ text: shownText(document), paragraph: paragraphLook(document) }),
);

/** Commands for a list that stays one say nothing of it. */
const setList = row<number | undefined>(({ document, data, before }) => {
  // The level is read after the command, so undefined means that the paragraph is in no list now.
  // Without data, going from level 0 to 1 gives SetListLevel(1), and an unchanged level gives
  // nothing.
  const level = listLevel(document);
  if (data || level === undefined) return [call('SetList', data ?? { Type: 'remove' })];
  return level === before ? [] : [call('SetListLevel', level)];
}, listLevel);

interface NewTable {
  readonly columns: number;
  readonly rows: number;
}
const addTable = row(({ data }) => {
  // A missing or zero count leaves the step without a line.
  const { columns, rows } = (data ?? {}) as Partial<NewTable>;
  return columns && rows ? [call('AddTable', columns, rows)] : [];
});

/** The width of a line that names none, in EMU. */
const usualWidth = 9525;

/**
 * A page without a controller counts as one without drawings. This runs before and after the
 * command, and addDrawing compares the two lists.
 */
const drawingsOf = (document: CDocument): readonly CGraphicObjectBase[] =>
  document.getGraphicController(document.CurPage)?.drawingObjects.getDrawingObjects() ?? [];

/**
 * Frames are measured in millimetres, scripts in whole EMU; without rounding, the division would
 * leave fractions in the lines.
 */
const inEMU = (length: number): number => Math.round(length / g_dKoef_emu_to_mm);

/**
 * Turned round, from number to name, since a chart tells its type as a number and the script needs
 * the word.
 */
const chartKinds = new Map(Object.entries(c_oKweChartTypeSettings).map(([name, kind]) => [kind as number, name]));

/** What makes a picture or a chart once more; null for a chart of which a script can't say all. */
function makingOf(drawing: CGraphicObjectBase): string | null {
  const { extX, extY } = drawing.getFrame();
  const size = [extX, extY].map(inEMU);
  if (drawing instanceof CImageShape) {
    const name = drawing.blipFill?.RasterImageId;
    // A picture without an image id can't be made again and gives null.
    return name ? `Api.CreateImage(${[name, ...size].map(literal).join(', ')})` : null;
  }
  if (!(drawing instanceof CChartSpace)) return null;
  const kind = chartKinds.get(drawing.getChartType());
  const series = drawing.getAllSeries();
  // Series without literal values become empty lists, and text that is no number becomes NaN; the
  // check below turns both away.
  const values = series.map((one) => one.getValLit()?.getValues().map(Number) ?? []);
  if (!kind || kind === 'unknown' || !values.flat().every(Number.isFinite) || !values.every(({ length }) => length))
    return null;
  const names = series.map((one) => one.getSeriesName());
  return `Api.CreateChart(${[kind, values, names, drawing.getCatValues(), ...size].map(literal).join(', ')})`;
}

/** A drawing as people add it; nothing for some kinds, and for shapes that somebody has dressed up. */
function lineOfDrawing(drawing: CGraphicObjectBase): string[] {
  // A drawing that is held in the text has its place from the holder, any other from its own
  // frame.
  const holder = getParaDrawing(drawing);
  const { X, Y } = holder ?? { X: drawing.getFrame().x, Y: drawing.getFrame().y };
  const making = makingOf(drawing);
  // The place is added only for a drawing without a holder; one in the text is written without X
  // and Y.
  if (making) return [`cursor.AddDrawing(${[making, ...(holder ? [] : [X, Y].map(inEMU))].join(', ')});`];
  const preset = drawing instanceof CShape ? drawing.getGeometry()?.preset : null;
  // Shapes without a preset, and shapes that contain text, can't be said by AddShape alone.
  if (!preset || drawing.getContentText()) return [];
  const { extX, extY } = drawing.getFrame();
  // A text box goes by its own preset name, whatever geometry it has.
  const name = drawing.isLocked('txBox') ? textBoxPreset : preset;
  return [call('AddShape', name, ...[X, Y, extX, extY].map(inEMU))];
}

/** On slides, tables are drawings as well. */
const addDrawing = row<readonly CGraphicObjectBase[]>((step) => {
  if (step.data) return addTable.lines(step as never);
  // Compared by identity, so what remains is what the command has added.
  const added = drawingsOf(step.document).filter((one) => !step.before.includes(one));
  const lines = added.flatMap(lineOfDrawing);
  // All or nothing: if three drawings were added and one can't be said, there are two lines for
  // three drawings and the step gets none. This relies on lineOfDrawing giving at most one line.
  return lines.length === added.length ? lines : [];
}, drawingsOf);

/** The pages around the cursor, in twips. */
function pagesLook(document: CDocument): Look {
  // Only the document editor has sections to read; elsewhere the empty look gives no lines.
  if (!document.IsDocumentEditor()) return {};
  const section = document.GetCurrentSectPr();
  const [width, height] = [section.GetPageWidth(), section.GetPageHeight()].map(MMToTwips);
  const sides = [section.GetPageMarginLeft(), section.GetPageMarginTop()];
  // Left, top, right, bottom: the order in which the values are written into the setter.
  const margins = [...sides, section.GetPageMarginRight(), section.GetPageMarginBottom()].map(MMToTwips);
  const columns = section.Columns;
  // Columns of unequal width can't be told by a number and one space, so they are left out.
  return {
    PageSize: [width, height].join(', '),
    PageMargins: margins.join(', '),
    ...(columns.EqualWidth && { EqualColumns: [columns.Num, MMToTwips(columns.Space)].join(', ') }),
  };
}
const changePages = row<{ readonly look: Look; readonly sections: number }>(
  ({ document, before: { look, sections } }) => {
    // The selected paragraphs have got pages of their own.
    const isPart = document.SectionsInfo.Elements.length > sections;
    // With more sections than before, the line asks for GetSection(true), otherwise for
    // GetSection() without an argument.
    return differences(look, pagesLook(document), `cursor.GetSection(${isPart || ''})`);
  },
  (document) => ({ look: pagesLook(document), sections: document.SectionsInfo.Elements.length }),
);

/** The ground and the outline of the selected drawings, where they are the same for all. */
function groundLook(document: CDocument): Look {
  const selected = document.getGraphicController(document.CurPage)?.selectedObjects ?? [];
  const fillOf = (fill: CUniFill | null | undefined): string | null => {
    const color = colorOfFill(fill);
    // No fill is something a script can say, whereas a fill without a single colour gives null and
    // is passed over.
    if (fill?.fill?.type === c_oKweFill.FILL_TYPE_NOFILL) return 'Api.CreateNoFill()';
    return color && `Api.CreateSolidFill(${colorArguments(color)})`;
  };
  // With nothing selected the set is empty, and with different looks it has several members; both
  // give null, and so no line.
  const shared = (looks: (string | null)[]): string | null => (new Set(looks).size === 1 ? looks[0]! : null);
  const ground = shared(selected.map(({ spPr }) => fillOf(spPr?.Fill)));
  const outline = shared(
    selected.map(({ spPr }) => {
      const fill = fillOf(spPr?.ln?.Fill);
      // An outline is said only if its fill can be, with the usual width where the line names
      // none.
      return fill && `Api.CreateStroke(${spPr?.ln?.w ?? usualWidth}, ${fill})`;
    }),
  );
  return { ...(ground && { Fill: ground }), ...(outline && { Stroke: outline }) };
}
/**
 * Doesn't use differences, since each line has to loop over all selected drawings instead of
 * calling one setter.
 */
const changeDrawings = row<Look>(
  ({ document, before }) =>
    Object.entries(groundLook(document))
      .filter(([name, value]) => before[name] !== value)
      .map(([name, value]) => `for (const drawing of cursor.GetDrawings()) drawing.${name}(${value});`),
  groundLook,
);

interface NewLink {
  readonly Text?: string | null;
  readonly Value?: string | null;
  readonly ToolTip?: string | null;
  readonly Bookmark?: string | null;
}

/** What replaces other text. */
const replaceAll = row(({ data }) => (data ? [`Api.GetDocument().SearchAndReplace(${literal(data)});`] : []));

/**
 * Commands that leave the same kind of change share a row, and a second entry for the same code
 * would replace the first.
 */
export const textSteps: ReadonlyMap<number, StepLine> = new Map([
  [steps.historydescription_Document_FormatText, formatText],
  [steps.historydescription_Document_SetTextHighlight, formatText],
  [steps.historydescription_Document_FormatParagraph, formatParagraph],
  [steps.historydescription_Document_SetParagraphAlignHotKey, formatParagraph],
  [steps.historydescription_Document_SetParagraphIndentFromRulers, formatParagraph],
  [steps.historydescription_Document_PasteFormatting, pasteFormatting],
  [steps.historydescription_Document_ClearFormatting, row(() => [call('ClearFormatting')])],
  [
    steps.historydescription_Document_AddSectionBreak,
    row(({ document }) => [call('AddSectionBreak', wordOf<number>(sectionBreaks, document.GetCurrentSectPr().Type))]),
  ],
  [
    steps.historydescription_Document_SetStyle,
    row(({ data }) =>
      typeof data === 'string' ? [`cursor.SetStyle(Api.GetDocument().GetStyle(${literal(data)}));`] : [],
    ),
  ],
  [steps.historydescription_Document_SetList, setList],
  [steps.historydescription_Document_AutomaticListAsType, setList],
  [
    steps.historydescription_Presentation_SetParagraphNumbering,
    row(({ data }) => (data ? [call('SetList', data)] : [])),
  ],
  [steps.historydescription_Document_ChangeTextCase, row(({ data }) => [call('ChangeTextCase', wordOfCase(data))])],
  [steps.historydescription_Document_ReplaceAll, replaceAll],
  [steps.historydescription_Document_SetSectionProps, changePages],
  [steps.historydescription_Document_SetDocumentMargin_Hor, changePages],
  [steps.historydescription_Document_SetDocumentMargin_Ver, changePages],
  [steps.historydescription_Spreadsheet_SetGraphicObjectsProps, changeDrawings],
  [
    steps.historydescription_Document_AddComment,
    row(({ data, document }) =>
      typeof data === 'string' && document.IsDocumentEditor()
        ? [`Api.GetDocument().AddComment(${literal(data)});`]
        : [],
    ),
  ],
  [steps.historydescription_Document_AddFootnote, row(() => [call('AddNote', 'footnote')])],
  [steps.historydescription_Document_AddEndnote, row(() => [call('AddNote', 'endnote')])],
  [steps.historydescription_Document_AddTable, addTable],
  [steps.historydescription_Presentation_AddDrawing, addDrawing],
  [steps.historydescription_Spreadsheet_Remove, row(() => [call('Remove')])],
  [steps.historydescription_Document_CutDrawings, row(() => [call('Remove')])],
  [
    steps.historydescription_Document_EditTable,
    row(({ data }) => {
      // The data is the command's name followed by its arguments: ['MoveCursorToCell', 2, 1] gives
      // cursor.MoveToCell(2, 1); and other names go to ChangeTable as its first argument.
      if (!Array.isArray(data)) return [];
      const [name, ...values] = data as [string, ...unknown[]];
      return [name === 'MoveCursorToCell' ? call('MoveToCell', ...values) : call('ChangeTable', name, ...values)];
    }),
  ],
  [
    steps.historydescription_Document_SetHyperlink,
    row(({ data }) => {
      // A link needs an address or a bookmark. The arguments go by position, so missing ones are
      // written as empty strings.
      const { Text, Value, ToolTip, Bookmark } = (data ?? {}) as NewLink;
      return Value || Bookmark ? [call('AddHyperlink', Text ?? '', Value ?? '', ToolTip ?? '', Bookmark ?? '')] : [];
    }),
  ],
]);

/** What is letters in the end: the text tells what came of it, corrections and all. */
export const typingSteps: ReadonlySet<number> = new Set([
  steps.historydescription_Document_AddLetter,
  steps.historydescription_Document_AddLetterUnion,
  steps.historydescription_Document_AddTextWithProperties,
  steps.historydescription_Document_AddSymbol,
  steps.historydescription_Document_AutoCorrectCommon,
  steps.historydescription_Document_AutoCorrectFirstLetterOfSentence,
  steps.historydescription_Document_AutoCorrectHyphensWithDash,
  steps.historydescription_Document_AutoCorrectSmartQuotes,
  steps.historydescription_Document_BackSpaceButton,
  steps.historydescription_Document_CompositeInput,
  steps.historydescription_Document_CompositeInputReplace,
  steps.historydescription_Document_CorrectEnterText,
  steps.historydescription_Document_Cut,
  steps.historydescription_Document_DeleteButton,
  steps.historydescription_Document_EnterButton,
  steps.historydescription_Document_Paste,
  steps.historydescription_Document_ReplaceCurrentWord,
  steps.historydescription_Document_SpaceButton,
  steps.historydescription_Presentation_ParagraphAdd,
]);

const names = new Map(Object.entries(steps).map(([name, value]) => [value as number, name]));

/** What a step is called that no line says. */
export function nameOfStep(description: number): string {
  // The part behind the last underscore is split where a capital follows a small letter:
  // historydescription_Document_CutDrawings becomes "Cut drawings". An unknown code becomes
  // "Step".
  const words = (names.get(description)?.split('_').at(-1) ?? 'Step')
    .replace(/(?<=[a-z])(?=[A-Z])/g, ' ')
    .toLowerCase();
  return words[0]!.toUpperCase() + words.slice(1);
}
