/*
 * Puts a tracked change into words for display, as a bold caption with details after it where
 * there are any. changeText chooses by the type of change: written or removed text goes through
 * content, which also names objects such as images, and formatting goes through property, which
 * words one setting at a time. Moves get a caption of their own that tells the direction. Nothing
 * is kept between calls, but lengths depend on the unit of measure that is current at the time.
 */
import {
  align_Center,
  align_Distributed,
  align_Justify,
  align_Left,
  align_Right,
  c_oKweRevisionsChangeType as kinds,
  c_oKweRevisionsMove as moves,
  c_oKweRevisionsObjectType as objects,
  vertalign_Baseline,
  vertalign_SubScript,
  vertalign_SuperScript,
} from '#pravik/common/base/codes/textFormatting.ts';
import { html, type Markup } from '../../core/markup.ts';
import { texts } from '../../util/Locale.ts';
import { Metric } from '../../util/Metric.ts';
import type { EngineChange, ReviewApi } from './types.ts';

const t = texts('Common.Controllers.ReviewChanges', {
  textInserted: 'Inserted:',
  textDeleted: 'Deleted:',
  textParaInserted: 'Paragraph inserted',
  textParaDeleted: 'Paragraph deleted',
  textFormatted: 'Formatted:',
  textParaFormatted: 'Paragraph formatted:',
  textTableChanged: 'Table settings changed',
  textPageChanged: 'Page setup changed',
  textTableRowsAdd: 'Table rows added',
  textTableRowsDel: 'Table rows deleted',
  textParaMoveTo: 'Moved here:',
  textParaMoveFromUp: 'Moved up:',
  textParaMoveFromDown: 'Moved down:',
  textImage: 'Image',
  textShape: 'Shape',
  textChart: 'Chart',
  textEquation: 'Equation',
  textMark: 'Mark',
  textNot: 'no {0}',
  textOther: 'other settings',
});

/** How people call what formatting consists of. */
const properties: Readonly<Record<string, string | undefined>> = texts('Common.Controllers.ReviewChanges.Formatting', {
  Style: 'Style',
  Font: 'Font',
  FontSize: 'Size',
  Bold: 'bold',
  Italic: 'italic',
  Underline: 'underlined',
  Strikeout: 'struck through',
  DoubleStrikeout: 'struck through twice',
  Caps: 'capitals',
  SmallCaps: 'small capitals',
  Hidden: 'hidden',
  Spacing: 'Character spacing',
  Position: 'Position',
  Color: 'font color',
  Highlight: 'highlight color',
  Shade: 'background color',
  Language: 'language',
  IndentLeft: 'Left indent',
  IndentRight: 'Right indent',
  FirstLine: 'First line',
  SpaceBefore: 'Space before',
  SpaceAfter: 'Space after',
  LineSpacing: 'Line spacing',
  List: 'list',
  KeepNext: 'with next paragraph',
  KeepLines: 'lines together',
  PageBreakBefore: 'page break before',
  WidowControl: 'no single lines',
  Tabs: 'tab stops',
  Borders: 'borders',
});

const alignments = texts('Common.Controllers.ReviewChanges.Alignment', {
  left: 'aligned left',
  right: 'aligned right',
  center: 'centered',
  justify: 'justified',
  baseline: 'on the line',
  superscript: 'superscript',
  subscript: 'subscript',
});
/**
 * Distributed text shares the word for justified. A code that is not listed falls back to left in
 * property, as an unlisted script falls back to baseline.
 */
const alignmentNames: Readonly<Record<number, keyof typeof alignments>> = {
  [align_Left]: 'left',
  [align_Right]: 'right',
  [align_Center]: 'center',
  [align_Justify]: 'justify',
  [align_Distributed]: 'justify',
};
const scripts: Readonly<Record<number, keyof typeof alignments>> = {
  [vertalign_Baseline]: 'baseline',
  [vertalign_SuperScript]: 'superscript',
  [vertalign_SubScript]: 'subscript',
};
/**
 * Values of these are in millimetres and are converted to the current unit before they are shown.
 */
const lengths = ['IndentLeft', 'IndentRight', 'FirstLine', 'SpaceBefore', 'SpaceAfter', 'Spacing', 'Position'];
/** Their values say nothing to people. */
const nameless = ['Language', 'Color', 'Highlight', 'Shade', 'List', 'Tabs', 'Borders'];

/**
 * Words one formatting setting. The order of the tests matters: a nameless setting returns its
 * caption before the test for false and null, so a cleared Color gives 'font color' and not 'no
 * font color'. Bold gives 'bold' for true and 'no bold' for false, and FontSize 12 gives 'Size
 * 12'. A name without a caption is shown as it is.
 */
function property({ name, value }: ReturnType<ReviewApi['kwe_GetChangedFormatting']>[number]): string {
  if (name === 'Align') return alignments[alignmentNames[Number(value)] ?? 'left'];
  if (name === 'VertAlign') return alignments[scripts[Number(value)] ?? 'baseline'];
  const caption = properties[name] ?? name;
  if (nameless.includes(name)) return caption;
  if (value === false || value === null) return t.textNot.replace('{0}', caption);
  if (value === true) return caption;
  if (lengths.includes(name)) {
    // Rounded to two decimals, since conversion seldom gives an even number: 1.2699 becomes
    // 126.99, then 127, then 1.27. Zero is a length like others and is shown.
    const length = Metric.fnRecalcFromMM(Number(value));
    return `${caption} ${Math.round(length * 100) / 100} ${Metric.getCurrentMetricName()}`;
  }
  return `${caption} ${value}`;
}

/**
 * Objects inside inserted or deleted text arrive as numbers; those not listed here are called a
 * shape.
 */
const things: Readonly<Record<number, keyof typeof t>> = {
  [objects.Image]: 'textImage',
  [objects.Shape]: 'textShape',
  [objects.Chart]: 'textChart',
  [objects.MathEquation]: 'textEquation',
};

/**
 * The angle brackets are written as entities, so the reader sees them around the name and can tell
 * an object from typed text.
 */
const thing = (name: string): Markup => html`<i>&lt;${name}&gt;</i>`;

/** What was written or taken away. Only our own words and markup are markup. Marks like that of a note have no letters. */
function content(value: unknown): Markup[] {
  // A single value is treated as a list of one. Empty texts are dropped, so a text, an image code
  // and an empty text give two parts, while a lone empty text gives none and is called a mark.
  const parts = (Array.isArray(value) ? value : [value]).filter((part) => part !== '');
  if (parts.length === 0) return [thing(t.textMark)];
  return parts.map((part: unknown) =>
    typeof part === 'number' ? thing(t[things[part] ?? 'textShape']) : html`${part}`,
  );
}

/**
 * The place where text arrived has one caption; the place it left says which way it went.
 */
function moveText(change: EngineChange): string {
  if (change.get_MoveType() === moves.MoveTo) return t.textParaMoveTo;
  return change.IsMovedDown() ? t.textParaMoveFromDown : t.textParaMoveFromUp;
}

/** What a tracked change has changed, in words. */
export function changeText(change: EngineChange, api: Pick<ReviewApi, 'kwe_GetChangedFormatting'>): Markup {
  // A function, so that the engine is asked only for the two kinds that need it. An empty list
  // joins to an empty text, which gives way to 'other settings'.
  const formatting = (): string => api.kwe_GetChangedFormatting(change).map(property).join(', ') || t.textOther;
  const isMoved = change.get_MoveType() !== moves.NoMove;
  switch (change.get_Type()) {
    case kinds.TextAdd:
    case kinds.TextRem: {
      const isAdded = change.get_Type() === kinds.TextAdd;
      // A move outranks adding and removing: removed text that belongs to a move down reads 'Moved
      // down:' and not 'Deleted:'.
      const caption = isMoved ? moveText(change) : isAdded ? t.textInserted : t.textDeleted;
      return html`<b>${caption}</b> ${content(change.get_Value())}`;
    }
    case kinds.ParaAdd:
      return html`<b>${t.textParaInserted}</b>`;
    case kinds.ParaRem:
      return html`<b>${t.textParaDeleted}</b>`;
    case kinds.TextPr:
      return html`<b>${t.textFormatted}</b> ${formatting()}`;
    case kinds.ParaPr:
      return html`<b>${t.textParaFormatted}</b> ${formatting()}`;
    case kinds.TablePr:
      return html`<b>${t.textTableChanged}</b>`;
    case kinds.SectionPr:
      return html`<b>${t.textPageChanged}</b>`;
    case kinds.RowsAdd:
      return html`<b>${t.textTableRowsAdd}</b>`;
    case kinds.RowsRem:
      return html`<b>${t.textTableRowsDel}</b>`;
    default:
      // Kinds without a case of their own are worded as moves, so a new kind needs its case above.
      return html`<b>${moveText(change)}</b>`;
  }
}
