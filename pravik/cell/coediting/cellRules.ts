/*
 * Merges two people's changes to data validations and conditional formats, and finds the cells
 * that such changes touch. Records are first taken apart into rules with an id that does not
 * depend on place, and two states are compared as the ranges that each id has lost (`gone`) and
 * gained (`come`). The own difference is then cut back where others were first, and what is left
 * is applied to the present records. Validations are one to a cell, so any change by others there
 * counts; formats may overlap, and also have an order that is merged apart from their cells.
 */
import { c_oSer_ConditionalFormattingRule as Rule } from '../../common/base/codes/binary/spreadsheetRules.ts';
import { c_oSerWorksheetsTypes as T } from '../../common/base/codes/binary/spreadsheetSheet.ts';
import { items } from '../../common/base/memory/itemFraming.ts';
import { isSameKept, type KeptItem, type KeptItems } from '../../common/base/records/keptItems.ts';
import { Range, without } from '../base/Range.ts';
import { changeItems, writeLong } from '../belongings/itemBytes.ts';
import { changeEach, middle, rangesOf, withRanges } from '../belongings/ruleRecords.ts';
import { readSparklines } from '../binary/sparklineItems.ts';
import { commentsIn } from '../comments/CellComment.ts';
import { withRulesRenumbered } from '../pivots/following/notedRules.ts';
import { type CDataValidation, startingAt, validationsIn, withValidations } from '../validation/DataValidation.ts';

// A sheet says what may stand in its cells and how they look, in records that each hold for many cells. Two people who change
// that for different cells change the same records, and both have what they want: it is compared cell by cell.

/** Something that is said of cells, and by which name that is known wherever they are. */
interface CellRule {
  readonly id: string;
  readonly ranges: readonly Range[];
}
type Areas = ReadonlyMap<string, readonly Range[]>;
/** Where something is said no longer, and where it is said now. */
interface Difference {
  readonly gone: Areas;
  readonly come: Areas;
}

const common = (ranges: readonly Range[], others: readonly Range[]): Range[] =>
  ranges.flatMap((one) => others.flatMap((other) => one.intersectionSimple(other) ?? []));
/**
 * Compares range by range in order, so the same cells divided otherwise count as different here;
 * `differenceOf` then finds nothing gone or come.
 */
const isSame = (some: readonly Range[], others: readonly Range[]): boolean =>
  some.length === others.length && some.every((one, place) => one.isEqual(others[place]!));
const allOf = (areas: Areas): Range[] => [...areas.values()].flat();

function areasOf(rules: readonly CellRule[]): Map<string, readonly Range[]> {
  const areas = new Map<string, readonly Range[]>();
  // Several rules with one id count as one, with the ranges of all of them.
  for (const { id, ranges } of rules) areas.set(id, [...(areas.get(id) ?? []), ...ranges]);
  return areas;
}

function differenceOf(before: readonly CellRule[], after: readonly CellRule[]): Difference {
  const [from, to] = [areasOf(before), areasOf(after)];
  const [gone, come] = [new Map<string, readonly Range[]>(), new Map<string, readonly Range[]>()];
  for (const id of new Set([...from.keys(), ...to.keys()])) {
    const [old, now] = [from.get(id) ?? [], to.get(id) ?? []];
    if (isSame(old, now)) continue;
    // A rule that goes from A1:A5 to A3:A8 has gone from A1:A2 and come to A6:A8; A3:A5 is in
    // neither.
    const [left, added] = [without(old, now), without(now, old)];
    if (left.length) gone.set(id, left);
    if (added.length) come.set(id, added);
  }
  return { gone, come };
}

/** What somebody has changed after others: where they were first, theirs stays. Of some things, a cell has only one. */
function afterOthers(own: Difference, others: Difference, isOne: boolean): Difference & { isTaken: boolean } {
  // Where a cell has only one rule, every cell that others changed is theirs. Otherwise only those
  // cells are where both took away the same rule: if one put Y and the other Z in place of X, the
  // first to do so keeps the cell.
  const taken = isOne
    ? [...allOf(others.gone), ...allOf(others.come)]
    : [...own.gone].flatMap(([id, ranges]) => common(ranges, others.gone.get(id) ?? []));
  // Clearing a cell brings no rule that could clash below, so cells that were only cleared are
  // checked here against what others have put there.
  let isTaken = isOne && common(without(allOf(own.gone), allOf(own.come)), allOf(others.come)).length > 0;
  const leftOf = (areas: Areas, isCome: boolean): Areas =>
    new Map(
      [...areas].flatMap(([id, ranges]) => {
        // It is no clash if others brought the very same rule to these cells.
        if (isCome) isTaken ||= without(common(ranges, taken), others.come.get(id) ?? []).length > 0;
        const left = without(ranges, taken);
        return left.length ? [[id, left] as const] : [];
      }),
    );
  // `isTaken` has to stand last, because computing `come` may still set it. For formats `gone`
  // stays whole, as taking a rule from cells that have lost it already does nothing.
  return { gone: isOne ? leftOf(own.gone, false) : own.gone, come: leftOf(own.come, true), isTaken };
}

// What may stand in cells

interface ValidationRule extends CellRule {
  readonly of: CDataValidation;
}
const validationRules = (kept: KeptItems): ValidationRule[] =>
  validationsIn(kept).flatMap((of) => {
    const { ranges } = of;
    // The id is the text of the validation as if it started at `middle`, so equal ones in
    // different places share it. One without ranges gives no rule.
    return ranges.length ? { of, ranges, id: JSON.stringify(startingAt(of, [middle])) } : [];
  });

function mergeValidations(now: KeptItems, to: KeptItems, { gone, come }: Difference): KeptItems {
  // Cells that get a validation are cleared as well, or they would have two.
  const changed = [...allOf(gone), ...allOf(come)];
  const left = validationRules(now).flatMap(({ of, ranges }) => {
    const rest = without(ranges, changed);
    // An untouched validation stays the same object. One on A1:A10 with a change in A3:A4 is left
    // with A1:A2 and A5:A10, and one with no cells left is dropped.
    if (isSame(ranges, rest)) return of;
    return rest.length ? startingAt(of, [...rest]) : [];
  });
  const wanted = validationRules(to);
  // The search cannot fail, since the ids in `come` were taken from the same `to`.
  const added = [...come].map(([id, ranges]) => startingAt(wanted.find((one) => one.id === id)!.of, [...ranges]));
  return withValidations(now, [...left, ...added]);
}

// How cells look

interface FormatRule extends CellRule {
  /** A record with this rule alone. */
  readonly record: KeptItem;
  /**
   * Not part of the id: a rule that only changes its priority has neither gone nor come, and
   * `reordered` deals with it.
   */
  readonly priority: number;
}

/**
 * Gives every rule in the record this priority, so it is meant for records with a single one.
 */
const withPriority = (record: KeptItem, priority: number): KeptItem =>
  changeEach([record], (rule) =>
    changeItems(rule, items, (item, value) => (item === Rule.Priority ? writeLong(priority) : value)).slice(),
  )[0]!;

function rulesIn(record: KeptItem): FormatRule[] {
  const ranges = rangesOf(record.bytes);
  const priorities: number[] = [];
  // This pass only reads: each rule is handed back as it was.
  changeEach([record], (rule, priority) => {
    priorities.push(priority);
    return rule;
  });
  if (!ranges.length) return [];
  return priorities.map((priority, place) => {
    let at = 0;
    // Drops all rules but the one at `place`, so a record with priorities 3 and 5 becomes two
    // records with one rule each.
    const [own] = changeEach([record], (rule) => (at++ === place ? rule : null));
    // Priority 0 and the common place leave only the content in the id, so a rule is known again
    // after it was moved or renumbered.
    const id = withRanges(withPriority(own!, 0).bytes, ranges, [middle]).join();
    return { id, ranges, record: own!, priority };
  });
}

const isFormat = ({ item }: KeptItem): boolean => item === T.ConditionalFormatting;
const formatRules = (kept: KeptItems): FormatRule[] => kept.filter(isFormat).flatMap(rulesIn);

const inOrder = (rules: readonly FormatRule[], ids: ReadonlySet<string>): string[] =>
  rules
    .filter(({ id }) => ids.has(id))
    .sort((one, other) => one.priority - other.priority)
    .map(({ id }) => id);

/** The priorities that rules have now, after somebody has put some of them before others. */
function reordered(from: readonly FormatRule[], to: readonly FormatRule[], now: readonly FormatRule[]): FormatRule[] {
  const isSingle = (rules: readonly FormatRule[], id: string): boolean =>
    rules.filter((one) => one.id === id).length === 1;
  // Only rules found exactly once in all three states can be told apart; the others keep their
  // priority.
  const ids = new Set(now.flatMap(({ id }) => ([from, to, now].every((rules) => isSingle(rules, id)) ? id : [])));
  const wanted = inOrder(to, ids);
  // The order was not changed by this person, so the one that others may have made stays.
  if (wanted.join('\n') === inOrder(from, ids).join('\n')) return [...now];
  // The rules share out the priorities they have now. If A has 1, C 2 and B 4, and B was put
  // before A, then B gets 1 and A gets 4, while C, which is not among them, stays at 2.
  const places = now.flatMap(({ id, priority }) => (ids.has(id) ? priority : [])).sort((a, b) => a - b);
  return now.map((one) => (ids.has(one.id) ? { ...one, priority: places[wanted.indexOf(one.id)]! } : one));
}

function mergeFormats(now: KeptItems, from: KeptItems, to: KeptItems, { gone, come }: Difference): KeptItems {
  const [before, wanted] = [formatRules(from), formatRules(to)];
  // Taken apart once only: `priorities` and `extended` find rules by object identity, and another
  // call of `rulesIn` would make new objects.
  const records = now.filter(isFormat).map((record) => ({ record, rules: rulesIn(record) }));
  const there = records.flatMap(({ rules }) => rules);
  const priorities = new Map(reordered(before, wanted, there).map(({ record, priority }) => [record, priority]));
  const known = new Set(before.map(({ id }) => id));
  // A rule that others have added alike, but that was not there at first, does not count, so the
  // own one becomes a record of its own.
  const isThere = (id: string): boolean => known.has(id) && there.some((one) => one.id === id);
  // Each column may have a scale of its own that looks like the others: new cells come to the one that they were put under.
  const extended = new Map<FormatRule, readonly Range[]>();
  for (const { id, ranges } of wanted) {
    const more = isThere(id) ? common(ranges, come.get(id) ?? []) : [];
    if (!more.length) continue;
    const alike = there.filter((one) => one.id === id);
    const own = alike.find((one) => common(one.ranges, ranges).length > 0) ?? alike[0]!;
    extended.set(own, [...(extended.get(own) ?? []), ...more]);
  }
  // Ascending order matters: with 1, 2, 3 there, adding 2 and then 3 gives the new ones just these
  // and moves the old 2 and 3 to 4 and 5. The other way round, the new 3 would be pushed to 4.
  const added = [...come]
    .filter(([id]) => !isThere(id))
    .map(([id, ranges]) => ({ ...wanted.find((one) => one.id === id)!, ranges }))
    .sort((one, other) => one.priority - other.priority);
  for (const { record, priority } of added) {
    for (const [other, own] of priorities) if (own >= priority) priorities.set(other, own + 1);
    priorities.set(record, priority);
  }
  // Former priorities and what became of them, filled by `placed` while `left` is built; the items
  // in `others` are renumbered by it, so they must come after.
  const renumbered = new Map<number, number>();
  const placed = ({ record, ranges, priority }: FormatRule, next: readonly Range[]): KeptItem[] => {
    const now = priorities.get(record)!;
    // A rule without cells goes, and leaves no entry in `renumbered`.
    if (!next.length) return [];
    renumbered.set(priority, now);
    const bytes = isSame(ranges, next) ? record.bytes : withRanges(record.bytes, ranges, next);
    return [withPriority({ item: record.item, bytes }, now)];
  };
  const left = records.flatMap(({ record, rules }) => {
    const next = rules.map((rule) => {
      const own = without(rule.ranges, gone.get(rule.id) ?? []);
      // Two may say the same of new cells: what counts values would count these twice.
      return [...own, ...without(extended.get(rule) ?? [], own)];
    });
    // A record in which no rule changed its cells or priority stays whole, bytes and all;
    // otherwise it is split into one record for each rule.
    const isLeft = rules.every(
      (one, place) => isSame(one.ranges, next[place]!) && priorities.get(one.record) === one.priority,
    );
    return isLeft ? record : rules.flatMap((one, place) => placed(one, next[place]!));
  });
  const others = withRulesRenumbered(
    now.filter((one) => !isFormat(one)),
    (priority) => renumbered.get(priority) ?? priority,
  );
  const own = added.map(({ record, ranges }) => {
    const bytes = withRanges(record.bytes, rangesOf(record.bytes), ranges);
    // Read from the map, not from the rule: another added rule with the same priority may have
    // pushed this one on.
    return withPriority({ item: record.item, bytes }, priorities.get(record)!);
  });
  return [...others, ...left, ...own];
}

// Both

const kinds = [
  { item: T.DataValidations, rulesOf: validationRules, isOne: true },
  { item: T.ConditionalFormatting, rulesOf: formatRules, isOne: false },
] as const;
export const isOfRules = ({ item }: KeptItem): boolean => kinds.some((kind) => kind.item === item);

const partOf = (kept: KeptItems, item: number): KeptItems => kept.filter((one) => one.item === item);
/**
 * The same list is not compared at all, which saves looking at the bytes.
 */
const isChanged = (from: KeptItems, to: KeptItems, item: number): boolean =>
  from !== to && !isSameKept(partOf(from, item), partOf(to, item));

/** What the rules of a sheet are now, with what somebody has made of them while others changed them, too. */
export function rulesAfter(from: KeptItems, to: KeptItems, now: KeptItems): KeptItems {
  return kinds.reduce<KeptItems>((merged, { item, rulesOf, isOne }) => {
    // Each kind is settled by itself: without an own change the present state stays, without one
    // by others `to` is taken over as it is, and only if both changed are the records taken apart
    // and merged.
    if (!isChanged(from, to, item)) return merged;
    if (!isChanged(from, now, item)) return [...merged.filter((one) => one.item !== item), ...partOf(to, item)];
    const before = rulesOf(from);
    const own = afterOthers(differenceOf(before, rulesOf(to)), differenceOf(before, rulesOf(now)), isOne);
    return isOne ? mergeValidations(merged, to, own) : mergeFormats(merged, from, to, own);
  }, now);
}

/** Whether others have said something else of the same cells before. */
export const areRulesTaken = (from: KeptItems, to: KeptItems, now: KeptItems): boolean =>
  kinds.some(({ item, rulesOf, isOne }) => {
    // There can be a clash only if both sides changed this kind.
    if (!isChanged(from, to, item) || !isChanged(from, now, item)) return false;
    const before = rulesOf(from);
    return afterOthers(differenceOf(before, rulesOf(to)), differenceOf(before, rulesOf(now)), isOne).isTaken;
  });

const unchanged: Difference = { gone: new Map(), come: new Map() };
/**
 * Rules are read only if the items of this kind differ, as reading them means taking every record
 * apart.
 */
const changeOf = (
  from: KeptItems,
  to: KeptItems,
  item: number,
  rulesOf: (kept: KeptItems) => readonly CellRule[],
): Difference => (isChanged(from, to, item) ? differenceOf(rulesOf(from), rulesOf(to)) : unchanged);
/**
 * A cell whose rule was replaced by another is in both halves, so the ranges may overlap.
 */
const cellsIn = ({ gone, come }: Difference): Range[] => [...allOf(gone), ...allOf(come)];

/** The cells of which something else is said than before. */
export const ruledCells = (from: KeptItems, to: KeptItems): Range[] =>
  kinds.flatMap(({ item, rulesOf }) => cellsIn(changeOf(from, to, item, rulesOf)));

/** The cells on which people have said something new. */
export const commentedCells = (from: KeptItems, to: KeptItems): Range[] =>
  allOf(
    changeOf(from, to, T.Comments, (kept) =>
      commentsIn(kept).map(({ row, col, ...said }) => ({
        id: JSON.stringify(said),
        ranges: [new Range(col, row, col, row)],
      })),
    ).come,
  );

/** The cells with another small chart than before. */
export const sparklineCells = (from: KeptItems, to: KeptItems): Range[] =>
  cellsIn(
    changeOf(from, to, T.SparklineGroups, (kept) =>
      partOf(kept, T.SparklineGroups)
        .flatMap(({ bytes }) => readSparklines(bytes).groups)
        .flatMap(({ arrSparklines, ...look }) =>
          arrSparklines.flatMap(({ sqRef, f }) => (sqRef ? { id: JSON.stringify([f, look]), ranges: [sqRef] } : [])),
        ),
    ),
  );
