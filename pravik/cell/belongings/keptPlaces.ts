import { c_oSer_DrawingType as Drawing } from '../../common/base/codes/binary/spreadsheetDrawings.ts';
import { c_oSer_SortState as Sort } from '../../common/base/codes/binary/spreadsheetFilters.ts';
import { c_oSer_PivotTypes as Pivot } from '../../common/base/codes/binary/spreadsheetPivots.ts';
import {
  c_oSer_ConditionalFormattingDataBar as Bar,
  c_oSer_ConditionalFormatting as Formatting,
  c_oSer_ConditionalFormattingIconSet as Icons,
  c_oSer_ConditionalFormattingRule as Rule,
  c_oSer_ConditionalFormattingRuleColorScale as Scale,
  c_oSer_Sparkline as Spark,
  c_oSer_DataValidation as Validation,
  c_oSer_ConditionalFormattingValueObject as ValueObject,
} from '../../common/base/codes/binary/spreadsheetRules.ts';
import {
  c_oSer_Comments as Comment,
  c_oSerControlTypes as Control,
  c_oSerProtectedRangeTypes as Protected,
  c_oSerWorksheetsTypes as T,
  c_oSer_ThreadedComment as Thread,
  c_oSerUserProtectedRange as UserProtected,
  c_oSerCellWatch as Watch,
} from '../../common/base/codes/binary/spreadsheetSheet.ts';
import { c_oSerWorkbookTypes as W } from '../../common/base/codes/binary/spreadsheetWorkbook.ts';
import { items, properties } from '../../common/base/memory/itemFraming.ts';
import { type KeptItem, type KeptItems, keptOf } from '../../common/base/records/keptItems.ts';
import { Range } from '../base/Range.ts';
import { g_oRangeCache } from '../base/rangeCache.ts';
import { shiftReferences } from '../base/shiftReferences.ts';
import { withShownValues } from '../binary/drawingItems.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { SheetMetrics } from '../view/SheetMetrics.ts';
import { anchor, breaks, carriedAnchor, olderDrawings, sortedAnchor } from './anchors.ts';
import {
  type CellChange,
  GrownRows,
  MovedCells,
  type PlaceChange,
  RemovedSheet,
  RenamedSheet,
  ShiftedCells,
  type SortedLines,
} from './cellChange.ts';
import { drawnFormulas, drawnLinks } from './chartFormulas.ts';
import { idOfCopy } from './copiedIds.ts';
import {
  type Context,
  entries,
  type Follow,
  formula,
  movedRange,
  movedRanges,
  type Parts,
  range,
  ranges,
  record,
  relativeFormula,
  ruled,
} from './follow.ts';
import { changeItems, changeText, readLong, readText, writeLong, writeText } from './itemBytes.ts';
import { noteOrigin } from './listOrigins.ts';
import { renameSlicers } from './slicerNames.ts';

// Rules, validations, comments, page breaks, drawings and more of a sheet are kept as the file had them, in bytes. They name
// cells all the same. The table below says where, so that they follow the cells. A record that gets a class of its own leaves it.

const valueObject = record(items, { [ValueObject.Formula]: relativeFormula });
const rule = record(items, {
  [Rule.FormulaCF]: relativeFormula,
  [Rule.ColorScale]: record(items, { [Scale.CFVO]: valueObject }),
  [Rule.DataBar]: record(items, { [Bar.CFVO]: valueObject }),
  [Rule.IconSet]: record(items, { [Icons.CFVO]: valueObject }),
});
const validation = ruled(properties, Validation.SqRef, {
  [Validation.Formula1]: relativeFormula,
  [Validation.Formula2]: relativeFormula,
});
const sparkline = record(items, { [Spark.SparklineRef]: formula, [Spark.SparklineSqRef]: range }, Spark.SparklineSqRef);

/** Two numbers of a record, counted from 0 on, are a cell. */
const comment: Follow = (value, { place }) => {
  if (!place) return value;
  const cell = new Range(0, 0, 0, 0);
  changeItems(value, properties, (item, part) => {
    if (item === Comment.Row) cell.r1 = cell.r2 = readLong(part);
    else if (item === Comment.Col) cell.c1 = cell.c2 = readLong(part);
    return part;
  });
  const { r1, c1 } = cell;
  if (!place.move(cell)) return null;
  return changeItems(value, properties, (item, part) => {
    if (item === Comment.Row && cell.r1 !== r1) return writeLong(cell.r1);
    return item === Comment.Col && cell.c1 !== c1 ? writeLong(cell.c1) : part;
  });
};

const drawnFormula: Follow = (value, context) => drawnFormulas(value, (text) => context.formula(text));
const drawing: Follow = (value, context) => {
  const placed = anchor(value, context);
  return placed && record(items, { [Drawing.pptxDrawing]: drawnFormula })(placed, context);
};
const control = record(
  items,
  {
    [Control.ControlAnchor]: anchor,
    ...Object.fromEntries(
      (['LinkedCell', 'ListFillRange', 'FmlaGroup', 'FmlaLink', 'FmlaRange', 'FmlaTxbx'] as const).map((name) => [
        Control[name],
        formula,
      ]),
    ),
  },
  Control.ControlAnchor,
);

// Some records are texts in XML

const utf8 = new TextDecoder();

/** The range that a pivot table fills. It goes with its cells. */
const movedPivot = (value: Uint8Array, place: PlaceChange): Uint8Array | null => {
  const text = utf8.decode(value);
  let isLeft = true;
  const changed = text.replace(/(<location\b[^>]*?\bref=")([^"]*)/, (_all, start: string, cells: string) => {
    const moved = movedRange(cells, place);
    isLeft = moved !== null;
    return start + moved;
  });
  if (!isLeft) return null;
  return changed === text ? value : new TextEncoder().encode(changed);
};
const pivotTable: Follow = (value, { shift }) => (shift ? movedPivot(value, shift) : value);

/** Cells that show data: each has an element of its own, which goes with it. */
const shownData = /^<singleXmlCells\b/;
const movedData = (text: string, place: PlaceChange): string =>
  text.replace(/<singleXmlCell\b[^>]*?\sr="([^"]*)".*?<\/singleXmlCell>/gs, (element, cell: string) => {
    const moved = movedRange(cell, place);
    return moved ? element.replace(/\sr="[^"]*"/, ` r="${moved}"`) : '';
  });

/** Cells that are gone are marked and filled no more: a scenario would fill others. Null where nothing is left. */
function movedMarks(text: string, place: PlaceChange): string | null {
  const left = text
    .replace(/<(?:ignoredError|inputCells)\b[^>]*?\s(?:sqref|r)="([^"]*)"[^>]*\/>/g, (element, cells: string) =>
      movedRanges(cells, place) === null ? '' : element,
    )
    .replace(/<scenario\b[^>]*>\s*<\/scenario>/g, '');
  if (!/<(?:ignoredError|scenario)\b/.test(left)) return null;
  return left.replace(/(\s(?:sqref|r)=")([^"]*)/g, (all, start: string, places: string) => {
    const moved = movedRanges(places, place);
    return moved ? start + moved : all;
  });
}

/** What views that people have saved filter goes with its cells, as long as it has all its columns: filters count these. */
const movedViews = (text: string, place: PlaceChange): string =>
  text.replace(/(<autoFilter\b[^>]*?\sref=")([^"]*)/g, (all, start: string, cells: string) => {
    const moved = movedRange(cells, place);
    const [before, after] = [cells, moved ?? ''].map((name) => g_oRangeCache.getKweRange(name));
    return before && after && after.c2 - after.c1 === before.c2 - before.c1 ? start + moved : all;
  });

/** Cells where errors are not marked, those that scenarios fill, those that show data, and those of saved views. */
function movedSource(text: string, marks: PlaceChange | null, data: PlaceChange): string | null {
  if (shownData.test(text)) return movedData(text, data);
  if (marks && text.startsWith('<customSheetViews')) return movedViews(text, marks);
  return marks && /^<(?:ignoredErrors|scenarios)\b/.test(text) ? movedMarks(text, marks) : text;
}
const source: Follow = (value, { shift }) =>
  shift ? changeText((text) => movedSource(text, shift, shift))(value) : value;

/** What goes with a block of cells that is moved or copied. */
const movable: Parts = {
  [T.ProtectedRanges]: entries(T.ProtectedRange, record(properties, { [Protected.SqRef]: ranges }, Protected.SqRef)),
  [T.UserProtectedRanges]: entries(
    UserProtected.UserProtectedRange,
    record(items, { [UserProtected.Sqref]: ranges }, UserProtected.Sqref),
  ),
  [T.ConditionalFormatting]: ruled(items, Formatting.SqRef, { [Formatting.ConditionalFormattingRule]: rule }),
  [T.DataValidations]: record(
    items,
    { [Validation.DataValidations]: entries(Validation.DataValidation, validation) },
    Validation.DataValidations,
  ),
  [T.Comments]: entries(T.Comment, comment),
  [T.SparklineGroups]: entries(
    Spark.SparklineGroup,
    record(items, { [Spark.Ref]: formula, [Spark.Sparklines]: entries(Spark.Sparkline, sparkline) }, Spark.Sparklines),
  ),
};

const places: Parts = {
  ...movable,
  [T.SortState]: record(
    items,
    {
      [Sort.Ref]: range,
      [Sort.SortConditions]: entries(
        Sort.SortCondition,
        record(properties, { [Sort.ConditionRef]: range }, Sort.ConditionRef),
      ),
    },
    Sort.Ref,
  ),
  [T.RowBreaks]: breaks(true),
  [T.ColBreaks]: breaks(false),
  [T.CellWatches]: entries(T.CellWatch, record(properties, { [Watch.R]: range }, Watch.R)),
  [T.Drawings]: entries(T.Drawing, drawing),
  [T.Controls]: entries(Control.Control, control),
  [T.PivotTables]: entries(T.PivotTable, record(items, { [Pivot.table]: pivotTable }, Pivot.table)),
  [T.LegacyDrawing]: olderDrawings,
  [T.Source]: source,
};

const escapes: Readonly<Record<string, string>> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' };
const escaped = (text: string): string => text.replace(/[&<>"]/g, (sign) => escapes[sign]!);

/** The source of a pivot table that lies in a block which is moved. */
function movedBlock(element: string, { from, offset, target }: MovedCells): string {
  const range = g_oRangeCache.getKweRange(/\bref="([^"]*)"/.exec(element)?.[1] ?? '')?.clone();
  if (!range || !from.containsRange(range)) return element;
  range.setOffset(offset);
  return element
    .replace(/\bref="[^"]*"/, `ref="${range.getName()}"`)
    .replace(/\bsheet="[^"]*"/, () => `sheet="${escaped(target.getName())}"`);
}

/** The cells from which a pivot table takes its data. */
function movedCacheSource(element: string, change: CellChange): string {
  const sheet = /\bsheet="([^"]*)"/.exec(element)?.[1]?.toLowerCase();
  const isOf = (name: string): boolean => escaped(name).toLowerCase() === sheet;
  if (change instanceof RenamedSheet && isOf(change.from))
    return element.replace(/\bsheet="[^"]*"/, () => `sheet="${escaped(change.to)}"`);
  if (change instanceof MovedCells && !change.isCopy && isOf(change.sheet.getName()))
    return movedBlock(element, change);
  const isMoved = change instanceof ShiftedCells || change instanceof GrownRows;
  if (!isMoved || !isOf(change.sheet.getName())) return element;
  return element.replace(/\bref="([^"]*)"/, (all, place: string) => {
    const moved = movedRange(place, change);
    return moved ? `ref="${moved}"` : all;
  });
}
const pivotCache =
  (change: CellChange): Follow =>
  (value) => {
    const text = utf8.decode(value);
    const changed = text.replace(/<worksheetSource\b[^>]*>/, (element) => movedCacheSource(element, change));
    return changed === text ? value : new TextEncoder().encode(changed);
  };

function changeKept(kept: KeptItems, follow: (one: KeptItem) => Uint8Array | null | undefined): KeptItems {
  let isSame = true;
  const changed = kept.flatMap((one) => {
    const bytes = follow(one);
    if (bytes === undefined || bytes === one.bytes) return one;
    isSame = false;
    return bytes ? { item: one.item, bytes } : [];
  });
  return isSame ? kept : changed;
}

const stay = { place: null, shift: null, rows: 0, cols: 0 } as const;
const stayingPut: Context = { ...stay, formula: (text) => text };

/** What a list has got: cells with a validation of their own keep to that one, as each cell has one alone. */
function growValidations(value: Uint8Array, context: Context, grown: GrownRows): Uint8Array | null {
  const taken: Range[] = [];
  const take: Follow = (text) => {
    taken.push(...g_oRangeCache.getRangesFromSqRef(readText(text)));
    return text;
  };
  const each = record(properties, { [Validation.SqRef]: take });
  record(items, { [Validation.DataValidations]: entries(Validation.DataValidation, each) })(value, stayingPut);
  const outsideOf = (own: Range, parts: readonly Range[]): Range[] => parts.flatMap((part) => own.difference(part));
  const place: PlaceChange = {
    move: (range) => grown.move(range),
    partsLeft: (range) => grown.partsLeft(range),
    placesOf(range) {
      const places = grown.placesOf(range);
      const added = outsideOf(range, places);
      if (!added.some((part) => taken.some((own) => own.isIntersect(part)))) return places;
      return [range, ...taken.reduce((free, own) => outsideOf(own, free), added)];
    },
  };
  return places[T.DataValidations]!(value, { ...context, place });
}

/** What a sheet's kept records are after a change of cells: the same list, where none of them is about these. */
export function followKept(kept: KeptItems, ws: Worksheet, change: CellChange): KeptItems {
  const shift = change instanceof ShiftedCells && change.sheet === ws ? change : null;
  const own = ws.getName();
  const formula: Context['formula'] = (text, reach) => change.formula(text, own, reach);
  const grown = change instanceof GrownRows && change.sheet === ws ? change : null;
  return changeKept(kept, (one) => {
    const place = isRule(one) ? (shift ?? grown) : shift;
    // Charts whose cells go for good keep what they show, which can be other values than when they were last written.
    const known = change instanceof RemovedSheet ? withShownValues([one])[0]!.bytes : one.bytes;
    const context = { ...stay, formula, place, shift };
    const bytes =
      grown && one.item === T.DataValidations
        ? growValidations(known, context, grown)
        : places[one.item]?.(known, context);
    if (bytes === known) return one.bytes;
    if (bytes && one.item === T.Drawings) noteOrigin(bytes, one.bytes, true);
    return bytes;
  });
}

/** The same for what is kept of the workbook. */
export function followWorkbook(kept: KeptItems, change: CellChange): KeptItems {
  const caches = entries(W.PivotCache, record(items, { [Pivot.cache]: pivotCache(change) }));
  const formula = (text: string): string => text;
  // What a document around the workbook shows are cells of the sheet that is seen.
  const place = change instanceof ShiftedCells && change.sheet.workbook.getActiveWs() === change.sheet ? change : null;
  return changeKept(kept, ({ item, bytes }) => {
    if (item === W.OleSize) return range(bytes, { ...stay, formula, place });
    return item === W.PivotCaches ? caches(bytes, { ...stay, formula }) : undefined;
  });
}

/** Comments and drawings of one row go with that when rows are sorted. All else stays with its place. */
export function sortKept(kept: KeptItems, sheet: Worksheet, place: SortedLines): KeptItems {
  const formula = (text: string): string => text;
  let metrics: SheetMetrics | undefined;
  const drawing: Follow = (one) => sortedAnchor(one, place, (metrics ??= new SheetMetrics(sheet))) ?? one;
  return changeKept(kept, ({ item, bytes }) => {
    if (item === T.Drawings) return entries(T.Drawing, drawing)(bytes, stayingPut);
    return item === T.Comments || item === T.LegacyDrawing
      ? places[item]!(bytes, { ...stay, formula, place })
      : undefined;
  });
}

// A block of cells that is moved or copied takes along what is said of it, and the drawings that lie wholly on it

const carriedDrawing = (place: PlaceChange, linkOf = (link: string): string => link): Follow =>
  entries(T.Drawing, (one, context) => {
    const carried = carriedAnchor(one, place);
    const object: Follow = (value) => drawnFormula(drawnLinks(value, linkOf), context);
    return carried && record(items, { [Drawing.pptxDrawing]: object })(carried, context);
  });

/** A control where its cells are now; null for one that doesn't lie wholly on them. */
function carriedRecord(value: Uint8Array, place: PlaceChange): Uint8Array | null {
  let isCarried = false;
  const moved = changeItems(value, items, (item, part) => {
    const carried = item === Control.ControlAnchor ? carriedAnchor(part, place) : null;
    isCarried ||= carried !== null;
    return carried ?? part;
  });
  return isCarried ? moved.slice() : null;
}
const carriedControls = (place: PlaceChange): Follow =>
  entries(Control.Control, (one, context) => {
    const carried = carriedRecord(one, place);
    return carried && control(carried, { ...context, place: null, shift: null });
  });

/** A pivot table where its cells are then; null for one that isn't wholly on them. */
const carriedPivots = (change: MovedCells): Follow =>
  entries(T.PivotTable, (one) =>
    changeRecord(one, (table) => {
      const moved = isPivotWithin(table, change.from) ? movedPivot(table, change.going) : null;
      return moved && (change.isCopy || change.sheet !== change.target) ? renamedPivot(moved, change.target) : moved;
    }),
  );
/** On a sheet, no two pivot tables have the same name. */
function renamedPivot(table: Uint8Array, { pivotTables }: Worksheet): Uint8Array {
  const taken = new Set(pivotTables.map((one) => escaped(one.table.name).toLowerCase()));
  const rename = (_all: string, start: string, name: string): string => {
    let own = name;
    for (let number = 2; taken.has(own.toLowerCase()); number++) own = `${name} ${number}`;
    return start + own;
  };
  return new TextEncoder().encode(utf8.decode(table).replace(/^([^>]*?\bname=")([^"]*)/, rename));
}
const changeRecord = (one: Uint8Array, change: (table: Uint8Array) => Uint8Array | null): Uint8Array | null =>
  record(items, { [Pivot.table]: change }, Pivot.table)(one, stayingPut);
function isPivotWithin(table: Uint8Array, cells: Range): boolean {
  const [, place] = /<location\b[^>]*?\bref="([^"]*)/.exec(utf8.decode(table)) ?? [];
  const range = g_oRangeCache.getKweRange(place ?? '');
  return range !== null && cells.containsRange(range);
}

/** What a sheet keeps when a block leaves it, or comes to it. */
export function leaveKept(kept: KeptItems, ws: Worksheet, change: MovedCells): KeptItems {
  const own = ws.getName();
  const formula: Context['formula'] = (text, reach) => change.formula(text, own, reach);
  const place = change.staying(ws);
  const { going } = change;
  const isWithin = ws === change.sheet && ws === change.target && !change.isCopy;
  // The boxes of comments stay with these, as do marks of cells.
  const whole: PlaceChange | null = isWithin
    ? {
        move: (range) => going.move(range) || true,
        placesOf: (range) => [...place.placesOf(range), ...going.placesOf(range)],
        partsLeft: (range) => [range],
      }
    : null;
  const isLeaving = ws === change.sheet && !change.isCopy;
  return changeKept(kept, ({ item, bytes }) => {
    if (item === T.Drawings && isLeaving && carriedDrawing(going)(bytes, stayingPut)) return null;
    if (item === T.Controls && isLeaving) {
      const left = entries(Control.Control, (one) => (carriedRecord(one, going) ? null : one))(bytes, stayingPut);
      return left && places[item]!(left, { ...stay, formula, place: null });
    }
    if (item === T.PivotTables) {
      // One that goes with the block leaves, and one that this covers is no more.
      const holes = [...(isLeaving ? [change.from] : []), ...(ws === change.target ? [change.to] : [])];
      const isGone = (table: Uint8Array): boolean => holes.some((hole) => isPivotWithin(table, hole));
      return entries(T.PivotTable, (one) => changeRecord(one, (table) => (isGone(table) ? null : table)))(
        bytes,
        stayingPut,
      );
    }
    if (item === T.Source && !change.isCopy) {
      const move = (range: Range): boolean => (isWithin && going.move(range)) || place.move(range);
      return changeText((text) => movedSource(text, whole, { ...place, move }))(bytes);
    }
    const own = item === T.LegacyDrawing || item === T.CellWatches ? whole : movable[item] ? place : null;
    const moved = isWithin && { moved: { change, isGoing: false } };
    return places[item]?.(bytes, { ...stay, formula, place: own, ...moved });
  });
}

/** Rules without those whose formulas name what their new workbook doesn't have: files with such are damaged. */
export function withoutLostRules(kept: KeptItems, isLost: (formula: string) => boolean): KeptItems {
  const text: Follow = (value) => (isLost(readText(value)) ? null : value);
  const rules = entries(
    Formatting.ConditionalFormattingRule,
    record(items, { [Rule.FormulaCF]: text }, Rule.FormulaCF),
  );
  const second = record(properties, { [Validation.Formula2]: text }, Validation.Formula2);
  const known: Follow = (value, context) => {
    const left = record(properties, { [Validation.Formula1]: text }, Validation.Formula1)(value, context);
    return left && second(left, context);
  };
  const validations = entries(Validation.DataValidation, known);
  return changeKept(kept, ({ item, bytes }) => {
    if (item === T.DataValidations)
      return record(
        items,
        { [Validation.DataValidations]: validations },
        Validation.DataValidations,
      )(bytes, stayingPut);
    if (item !== T.ConditionalFormatting) return undefined;
    const left = rules(bytes, stayingPut);
    let hasRules = false;
    changeItems(left ?? bytes, items, (part, value) => {
      hasRules ||= part === Formatting.ConditionalFormattingRule;
      return value;
    });
    return hasRules ? left : null;
  });
}

/** What is said of a block, for the place where it comes to. */
export function takeKept(kept: KeptItems, change: MovedCells): KeptItems {
  const { isCopy, offset, going: place } = change;
  const [rows, cols] = isCopy ? [offset.row, offset.col] : [0, 0];
  const isWithin = change.sheet === change.target && !isCopy;
  const moved = isWithin && { moved: { change, isGoing: true } };
  return kept.flatMap(({ item, bytes }) => {
    const formula: Context['formula'] = (text) => {
      if (item === T.Drawings) return change.chartInBlock(text);
      return item === T.SparklineGroups ? change.sparklineInBlock(text) : change.formulaInBlock(text);
    };
    // A copy in another workbook has nothing that it could be made from again.
    if (item === T.PivotTables && change.isToOtherWorkbook) return [];
    const pivots = (): Follow => carriedPivots(change);
    const drawings = (): Follow => carriedDrawing(place, (link) => change.linkInBlock(link));
    const carried = { [T.Drawings]: drawings, [T.Controls]: carriedControls, [T.PivotTables]: pivots }[item];
    const follow = carried ? carried(place) : movable[item];
    const taken = follow?.(bytes, { ...stay, formula, place, rows, cols, ...moved });
    return taken ? { item, bytes: taken } : [];
  });
}

/** The cells that comments, drawings and other kept records of a sheet are about. */
export function placesOfKept(kept: KeptItems): Range[] {
  const found: Range[] = [];
  const placesOf = (range: Range): Range[] => {
    found.push(range.clone());
    return [range];
  };
  const place: PlaceChange = { move: (range) => placesOf(range).length > 0, placesOf, partsLeft: (range) => [range] };
  const carried = { [T.Drawings]: carriedDrawing(place), [T.Controls]: carriedControls(place) };
  for (const { item, bytes } of kept) (carried[item] ?? movable[item])?.(bytes, { ...stayingPut, place });
  return found;
}

/** What is said of a block for a place where rows are columns: no rules whose formulas name cells beside their own. */
export function turnKept(kept: KeptItems, place: PlaceChange): KeptItem[] {
  const turned = kept.filter(({ item }) => [T.Comments, T.ConditionalFormatting, T.DataValidations].includes(item));
  const isBeside = (formula: string): boolean => shiftReferences(formula, 1, 1) !== formula;
  return withoutLostRules(turned, isBeside).flatMap(({ item, bytes }) => {
    const taken = movable[item]!(bytes, { ...stayingPut, place });
    return taken ? { item, bytes: taken } : [];
  });
}

/** What says one thing of all its cells together. */
const rulesOfCells: readonly number[] = [
  T.ProtectedRanges,
  T.UserProtectedRanges,
  T.ConditionalFormatting,
  T.DataValidations,
];

export const isRule = ({ item }: KeptItem): boolean => rulesOfCells.includes(item);

/** Gives a copy without some of the rows each rule as one, where it took it in parts with the rows before. */
export function joinRules(copied: KeptItems, kept: KeptItems, place: PlaceChange): KeptItems {
  const rules = kept.flatMap(({ item, bytes }) => {
    const taken = rulesOfCells.includes(item)
      ? movable[item]!(bytes, { ...stayingPut, place, isRepeated: true })
      : null;
    return taken ? { item, bytes: taken } : [];
  });
  return [...copied.filter((one) => !isRule(one)), ...rules];
}

/** What newer comments are called in the whole file. */
const copiedComments = (place: string): Follow => {
  const threadId: Follow = (value) => (value.length ? writeText(idOfCopy(readText(value), place)) : value);
  const thread: Follow = (value, context) =>
    record(items, { [Thread.id]: threadId, [Thread.reply]: thread })(value, context);
  return entries(T.Comment, record(properties, { [Comment.ThreadedComment]: thread }));
};

/** What a copy of a sheet keeps: it speaks of its own cells. Earlier copies may have had the name of this one, and not its `id`. */
export function copyKept(kept: KeptItems, ws: Worksheet, change: RenamedSheet, id: string): KeptItems {
  const formula = (text: string): string => text;
  const renamed = renameSlicers(kept, ws.workbook.aWorksheets.map(keptOf));
  return followKept(renamed, ws, change).flatMap((one) => {
    // Data is shown in one place.
    if (one.item === T.Source && shownData.test(readText(one.bytes))) return [];
    const bytes = one.item === T.Comments ? copiedComments(change.to + id)(one.bytes, { ...stay, formula }) : one.bytes;
    // What is read of a list belongs to one sheet: the copy has a list of its own.
    return bytes ? { item: one.item, bytes: bytes.slice() } : [];
  });
}
