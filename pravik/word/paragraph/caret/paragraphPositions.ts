/*
 * Turns places in a paragraph into paths and paths back into places, items and lines. Level 0 of a
 * path is an index in the paragraph's Content; each method settles that level itself and passes
 * the path on, mostly with depth 1, for the item to handle the deeper levels. Cursor state lives
 * in CurPos and in the items' own cursors, so setting a place writes both and then corrects them.
 * Lookups by line rely on the StartPos and EndPos indices that the last layout left in Lines,
 * which may lag behind Content. Steps and edge searches write their result into a
 * CParagraphSearchPos, whose fields or words must be set before the walk starts.
 */
import { para_Math, para_Run } from '../../../common/base/codes/paraItems.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import type { CRunElementBase } from '../../../common/formatting/text/CRunElementBase.ts';
import type { ParaRun } from '../../run/ParaRun.ts';
import { CParagraphRunElements } from '../CParagraphRunElements.ts';
import type { CParagraphContentBase } from '../items/CParagraphContentBase.ts';
import {
  besideStop,
  collectNextElements,
  collectPrevElements,
  correctCursorIndex,
  countToPlace,
  findLeftPos,
  findRightPos,
  findWordEnd,
  findWordStart,
  toNewLine,
} from '../items/itemWalks.ts';
import type { CParaLineRange } from '../layout/lineRecords.ts';
import type { Paragraph } from '../Paragraph.ts';
import { CParagraphSearchPos } from '../search/CParagraphSearchPos.ts';
import { CParagraphContentPos, CParaPos } from './CParagraphContentPos.ts';
import type { EquationItem } from './equationItems.ts';

/**
 * Compares the levels below the given count. A count of zero or less compares nothing and gives
 * true.
 */
const isSamePath = (one: CParagraphContentPos, other: CParagraphContentPos, levels: number): boolean => {
  for (let level = 0; level < levels; level++) if (one.Get(level) !== other.Get(level)) return false;
  return true;
};

/** Each service looks after the paragraph's own list and hands the rest of a path to the item that it leads to. */
export const paragraphPositions = methodsOf<Paragraph>()({
  // The cursor

  Get_ParaContentPos(isSelection = false, isStart = true, isCorrected = false): CParagraphContentPos {
    const { Selection, CurPos, Content } = this;
    const position = new CParagraphContentPos();
    // The ends of the selection are read as stored, without sorting them, and isStart has no
    // effect on the index when the cursor is asked for.
    const index = !isSelection ? CurPos.ContentPos : isStart ? Selection.StartPos : Selection.EndPos;
    position.Add(index);
    // Level 0 is already in the path here, so the item adds its part behind it. An index outside
    // Content leaves a path of one level.
    Content[index]?.Get_ParaContentPos(isSelection, isStart, position, isCorrected);
    return position;
  },

  Set_ParaContentPos(
    position: CParagraphContentPos,
    isCorrectingEndLine = false,
    line = -1,
    range = -1,
    isCorrecting = true,
  ): void {
    const { Content, CurPos } = this;
    // An old path may point past the list: with 3 items, index 7 becomes 2. In an empty paragraph
    // the result is 0, and the optional call below then does nothing. Deeper levels go to the item
    // as they came.
    let index = Math.max(0, Math.min(position.Get(0), Content.length - 1));
    const form = this.IsInFixedForm() ? Content.findIndex((item) => item.IsForm()) : -1;
    let place = position;
    if (form >= 0 && index !== form) {
      // Beside such a form there is no place for the cursor.
      place = new CParagraphContentPos();
      // A new path is built so that the caller's one stays unchanged. From an item before the form
      // the cursor goes to the form's start, from one behind it to the form's end.
      place.Add(form);
      if (index < form) Content[form]!.Get_StartPos(place, 1);
      else Content[form]!.Get_EndPos(false, place, 1);
      index = form;
    }
    CurPos.ContentPos = index;
    Content[index]?.Set_ParaContentPos(place, 1);
    // Both corrections can move the cursor to a neighbouring item, which would take it out of the
    // form, so they are left out there.
    if (isCorrecting && form < 0) {
      this.Correct_ContentPos(isCorrectingEndLine);
      this.Correct_ContentPos2();
    }
    // Written after the corrections, because Correct_ContentPos2 may fill in the line itself. The
    // caller's values win, and with the defaults both end as -1, which stands for a line not yet
    // known.
    CurPos.Line = line;
    CurPos.Range = range;
  },

  /** A place between two runs belongs to the first, unless the second begins a line. */
  Correct_ContentPos(isCorrectingEndLine = false): void {
    if (this.Selection.Use) return;
    const { Content, CurPos } = this;
    let index = isCorrectingEndLine ? toNewLine(Content, CurPos.ContentPos) : CurPos.ContentPos;
    // Goes back run by run. With the cursor in item 2 of three runs, a needed correction moves it
    // to the end of run 1, and if that run needs one as well, to the end of run 0. An item that is
    // no run, or a solid one, ends the walk, and so does index 0.
    while (index > 0 && Content[index]!.Cursor_Is_NeededCorrectPos()) {
      const before = Content[index - 1]!;
      if (before.Type !== para_Run || before.IsSolid()) break;
      index--;
      before.MoveCursorToEndPos(false);
    }
    CurPos.ContentPos = index;
  },

  /** Leads the cursor out of items that do not take it. */
  Correct_ContentPos2(): void {
    if (this.Selection.Use) return;
    const { Content, CurPos } = this;
    const index = correctCursorIndex(Content, CurPos.ContentPos);
    // This looks the line up through CurPos.ContentPos, so it works with the index from before the
    // correction, which is stored just after it.
    this.private_CorrectCurPosRangeLine();
    CurPos.ContentPos = index;
    Content[index]?.CorrectContentPos();
  },

  private_CorrectCurPosRangeLine(): void {
    const { CurPos } = this;
    // A line that is already known is kept, since it may tell which of two meeting lines the
    // cursor is on.
    if (CurPos.Line !== -1) return;
    CurPos.Range = -1;
    for (const { Line, Range } of this.rangesWith(this.Get_ParaContentPos())) {
      // Ranges without width are passed over. If no other range holds the cursor, Line and Range
      // both stay -1.
      if (this.Lines[Line]!.Ranges[Range]!.W <= 0) continue;
      CurPos.Line = Line;
      CurPos.Range = Range;
      return;
    }
  },

  SetCurrentItem(item: CParagraphContentBase): void {
    // An item that is not found in this paragraph leaves the cursor as it was. CurPos.Line and
    // CurPos.Range are not touched in either case.
    const path = this.Get_PosByElement(item);
    if (!path) return;
    this.CurPos.ContentPos = path.Get(0);
    this.Content[path.Get(0)]?.setCurrentByPath(path, 1);
  },

  // From a path to the layout

  Get_ParaPosByContentPos(position: CParagraphContentPos): CParaPos {
    const index = Math.max(0, Math.min(position.Get(0), this.Content.length - 1));
    const place = this.Content[index]?.Get_ParaPosByContentPos(position, 1) ?? new CParaPos(0, 0, 0, 0);
    // The item knows its line but the page comes from here. Should the spans of several pages hold
    // the line, the last one counts; if none does, the page number given by the item stays.
    const page = this.Pages.findLastIndex(({ StartLine, EndLine }) => place.Line >= StartLine && place.Line <= EndLine);
    if (page >= 0) place.Page = page;
    return place;
  },

  Get_RangesByPos(position: CParagraphContentPos): { Line: number; Range: number }[] {
    return [...this.rangesWith(position)];
  },

  /** The same one by one: a long paragraph has thousands of lines, and most ask for the first of them. */
  *rangesWith(position: CParagraphContentPos): Generator<{ Line: number; Range: number }> {
    const { Content, Lines } = this;
    const index = position.Get(0);
    const item = Content[index];
    if (!item) return;
    for (let Line = 0; Line < Lines.length; Line++) {
      const { Ranges } = Lines[Line]!;
      for (let Range = 0; Range < Ranges.length; Range++) {
        const { StartPos, EndPos } = Ranges[Range]!;
        // Both ends are inclusive, and an item broken over lines belongs to several ranges: with
        // ranges 0 to 2 and 2 to 4, item 2 is asked about both. The index test comes first to
        // spare the items that cannot be there.
        if (index >= StartPos && index <= EndPos && item.isPlaceInRange(position, 1, Line, Range))
          yield { Line, Range };
      }
    }
  },

  /** A plain number for a place, as scripts count them: the first run, wherever it stands, begins at 0. */
  ConvertParaContentPosToRangePos(position?: CParagraphContentPos | null): number {
    // The count is one ahead of the script's number, so 5 becomes 4, while 0 and 1 both give 0.
    return Math.max(0, countToPlace(this.Content, position, 0) - 1);
  },

  // From an item to its path

  Get_PosByElement(item?: CParagraphContentBase | null): CParagraphContentPos | null {
    if (!item) return null;
    const { Content } = this;
    const path = new CParagraphContentPos();
    const find = (from: number, to: number, isOneRange: boolean, range: number, line: number): boolean => {
      for (let index = from; index <= to; index++) {
        // One path serves the whole search, so level 0 is set anew before each item tries to add
        // its own levels.
        path.Update(index, 0);
        if (Content[index]!.Get_PosByElement(item, path, 1, isOneRange, range, line)) return true;
      }
      return false;
    };
    const { StartLine, StartRange } = item;
    const range = this.Lines[StartLine]?.Ranges[StartRange];
    // The item's remembered line can be out of date, and its range may then reach past the end of
    // Content, where find would meet an undefined item.
    const isKnown = range && range.StartPos < Content.length && range.EndPos < Content.length;
    if (isKnown && find(range.StartPos, range.EndPos, true, StartRange, StartLine)) return path;
    // The quick look in one range can miss an item that has moved since the layout, so the full
    // list is searched before giving null.
    return find(0, Content.length - 1, false, -1, -1) ? path : null;
  },

  GetPosByElement(item?: CParagraphContentBase | null): CParagraphContentPos | null {
    return this.Get_PosByElement(item);
  },

  Get_DrawingObjectContentPos(id: string): CParagraphContentPos | null {
    let found: CParagraphContentPos | null = null;
    this.CheckRunContent(
      (run, _start, _end, current) => {
        const at = run.Content.findIndex((element) => element.IsDrawing() && 'Id' in element && element.Id === id);
        if (at < 0) return false;
        // The drawing's index goes in as one more level, on a copy, so that the path used by the
        // walk over the runs is not lengthened.
        found = current!.Copy();
        found.Add(at);
        return true;
      },
      null,
      null,
      true,
    );
    return found;
  },

  Get_DrawingObjectRun(id: string): ParaRun | null {
    const position = this.Get_DrawingObjectContentPos(id);
    // The path ends at the drawing inside the run, and the run is expected as the last class on
    // it. Anything else there gives null.
    const item = position && this.GetClassByPos(position);
    return item?.IsRun() ? (item as ParaRun) : null;
  },

  GetPosByDrawing(id: string): CParagraphContentPos | null {
    return this.Get_DrawingObjectContentPos(id);
  },

  /** The items along a path, the outermost first. */
  GetClassesByPos(position: CParagraphContentPos): CParagraphContentBase[] {
    const classes: CParagraphContentBase[] = [];
    let list: readonly unknown[] = this.Content;
    for (let level = 0; level <= position.GetDepth(); level++) {
      const item = list[position.Get(level)] as Partial<CParagraphContentBase> & { Content?: readonly unknown[] };
      // A path usually goes one level deeper than the items do. For the path 2, 5 into a run,
      // level 0 gives the run and level 1 gives its element 5, which ends the list if it has no
      // GetPosInParent.
      if (!item?.GetPosInParent) break;
      classes.push(item as CParagraphContentBase);
      list = item.Content ?? [];
    }
    return classes;
  },

  Get_ClassesByPos(position: CParagraphContentPos): CParagraphContentBase[] {
    return this.GetClassesByPos(position);
  },

  GetClassByPos(position: CParagraphContentPos): CParagraphContentBase | null {
    return this.GetClassesByPos(position).at(-1) ?? null;
  },

  Get_ElementByPos(position: CParagraphContentPos): CParagraphContentBase | null {
    return this.GetClassByPos(position);
  },

  // Ends

  Get_StartPos(): CParagraphContentPos {
    const position = new CParagraphContentPos();
    position.Update(0, 0);
    this.Content[0]?.Get_StartPos(position, 1);
    return position;
  },

  GetStartPos(): CParagraphContentPos {
    return this.Get_StartPos();
  },

  Get_EndPos(isBehindEnd = false): CParagraphContentPos {
    const position = new CParagraphContentPos();
    const last = this.Content.length - 1;
    position.Update(last, 0);
    this.Content[last]?.Get_EndPos(isBehindEnd, position, 1);
    return position;
  },

  GetEndPos(isBehindEnd = false): CParagraphContentPos {
    return this.Get_EndPos(isBehindEnd);
  },

  // Steps

  Get_LeftPos(search: CParagraphSearchPos, position: CParagraphContentPos): boolean {
    // The walk needs to know which complex fields surround its starting place, so they are set
    // before the first step. The new place is left in search.Pos, and the result tells whether
    // there was one.
    search.InitComplexFields(this.GetComplexFieldsByPos(position, true));
    return findLeftPos(this.Content, search, position, 0, true);
  },

  Get_RightPos(search: CParagraphSearchPos, position: CParagraphContentPos, isStepEnd = false): boolean {
    search.InitComplexFields(this.GetComplexFieldsByPos(position, true));
    return findRightPos(this.Content, search, position, 0, true, isStepEnd);
  },

  Get_WordStartPos(search: CParagraphSearchPos, position: CParagraphContentPos): void {
    search.wordEnds = this.wordEndsAround(position);
    findWordStart(this.Content, search, position, 0, true);
    // When extending with Shift, the search counts as successful even if the walk met no word
    // edge.
    if (search.Shift) search.Found = true;
  },

  Get_WordEndPos(search: CParagraphSearchPos, position: CParagraphContentPos, isStepEnd = false): void {
    search.wordEnds = this.wordEndsAround(position);
    findWordEnd(this.Content, search, position, 0, true, isStepEnd);
    if (search.Shift) search.Found = true;
  },

  // Ranges of lines

  /** Where two lines meet, line and range tell which of them is meant. */
  Get_StartRangePos(position: CParagraphContentPos, line?: number, range?: number): CParagraphSearchPos {
    return this.searchRangeEdge(position, false, line, range);
  },

  Get_EndRangePos(position: CParagraphContentPos, line?: number, range?: number): CParagraphSearchPos {
    return this.searchRangeEdge(position, true, line, range);
  },

  searchRangeEdge(
    position: CParagraphContentPos,
    isEnd: boolean,
    givenLine?: number,
    givenRange = 0,
  ): CParagraphSearchPos {
    const search = new CParagraphSearchPos();
    // A given line makes the position irrelevant. Without one, the line is worked out from the
    // position, and a given range is ignored.
    const { Line, Range } =
      givenLine === undefined ? this.Get_ParaPosByContentPos(position) : { Line: givenLine, Range: givenRange };
    const range = this.Lines[Line]?.Ranges[Range];
    // Without a layout record for the line, the edge of the whole paragraph is used.
    if (!range) {
      search.Pos = isEnd ? this.Get_EndPos(false) : this.Get_StartPos();
      search.Line = 0;
      search.Range = 0;
      return search;
    }
    search.Line = Line;
    search.Range = Range;
    const { StartPos } = range;
    // The text may have changed since its last layout.
    const EndPos = Math.min(range.EndPos, this.Content.length - 1);
    // The loop does not stop at the first find, so later finds replace earlier ones. The end edge
    // runs forward and keeps the last item with a place; the start edge runs backward and keeps
    // the first.
    const step = isEnd ? 1 : -1;
    for (let index = isEnd ? StartPos : EndPos; index >= StartPos && index <= EndPos; index += step) {
      const item = this.Content[index]!;
      const isFound = isEnd
        ? item.Get_EndRangePos(Line, Range, search, 1)
        : item.Get_StartRangePos(Line, Range, search, 1);
      // The item has filled the levels from 1 on, and level 0 is added afterwards.
      if (isFound) search.Pos.Update2(index, 0);
    }
    if (search.Pos.Depth === 0) search.Pos = this.Get_StartRangePos2(Line, Range);
    else search.Pos = this.findPlaceBesideEquation(search.Pos.Get(0), isEnd, range) ?? search.Pos;
    // An end moves forward and a start moves back, so a letter is not parted from its marks at the
    // edge.
    search.Pos = this.private_CorrectPosInCombiningMark(search.Pos, isEnd);
    return search;
  },

  /** Where the text goes on beside an equation that begins or ends a line of it. A displayed one has its line to itself. */
  findPlaceBesideEquation(
    at: number,
    isBehind: boolean,
    { StartPos, EndPos }: CParaLineRange,
  ): CParagraphContentPos | null {
    const item = this.Content[at];
    if (item?.Type !== para_Math || !(item as EquationItem).Is_Inline()) return null;
    const step = isBehind ? 1 : -1;
    const index = besideStop(this.Content, at + step, step);
    const run = this.Content[index];
    // The neighbour must be a run in the same range, or the caller keeps its place at the
    // equation. For an equation at 3, the end edge gives the path 4, 0, and the start edge gives
    // 2, 6 if run 2 has 6 elements.
    if (index < StartPos || index > EndPos || !run?.IsRun()) return null;
    const place = new CParagraphContentPos();
    place.Add(index);
    place.Add(isBehind ? 0 : run.Content.length);
    return place;
  },

  Get_StartRangePos2(line: number, range: number): CParagraphContentPos {
    const position = new CParagraphContentPos();
    const record = this.Lines[line]?.Ranges[range];
    if (!record) return position;
    position.Update(record.StartPos, 0);
    this.Content[record.StartPos]?.Get_StartRangePos2(line, range, position, 1);
    return position;
  },

  Get_EndRangePos2(line: number, range: number, isStepEnd = true): CParagraphContentPos {
    const position = new CParagraphContentPos();
    const record = this.Lines[line]?.Ranges[range];
    if (!record) return position;
    // With 5 items and EndPos 4, the range reaches the last item and index 3 is used instead. A
    // sole item is kept, as the index would otherwise become -1.
    const isMarkLeftOut = !isStepEnd && record.EndPos === this.Content.length - 1 && record.EndPos > 0;
    const index = isMarkLeftOut ? record.EndPos - 1 : record.EndPos;
    position.Update(index, 0);
    this.Content[index]?.Get_EndRangePos2(line, range, position, 1);
    return position;
  },

  // Letters with marks

  isInCombiningMark(position: CParagraphContentPos): CRunElementBase | null {
    const next = this.GetNextRunElement(position);
    const previous = this.GetPrevRunElement(position);
    const isLetter = (element: CRunElementBase | null): boolean =>
      !!element && (element.IsText() || element.IsMathText());
    // Gives the mark when the place lies between a letter and a mark that belongs to it. At either
    // end of the text one neighbour is null, so the answer is null.
    return isLetter(next) && isLetter(previous) && next!.IsCombiningMark() ? next : null;
  },

  private_CorrectPosInCombiningMark(position: CParagraphContentPos, isForward: boolean): CParagraphContentPos {
    let place = position;
    while (this.isInCombiningMark(place)) {
      const search = new CParagraphSearchPos();
      const isFound = isForward ? this.Get_RightPos(search, place, false) : this.Get_LeftPos(search, place);
      const depth = search.Pos.GetDepth();
      // Each step is compared with the original position, not with the last place. For a path of
      // two levels the count is below zero, so the walk may cross into another run; deeper paths
      // must keep their outer levels. A step that breaks this is dropped.
      if (!isFound || depth !== position.GetDepth() || !isSamePath(search.Pos, position, depth - 2)) break;
      place = search.Pos;
    }
    return place;
  },

  private_GetClosestPosInCombiningMark(position: CParagraphContentPos, difference = 0): CParagraphContentPos {
    const walk = (isForward: boolean): { place: CParagraphContentPos; width: number } => {
      let place = position;
      let width = 0;
      for (let mark = this.isInCombiningMark(place); mark; mark = this.isInCombiningMark(place)) {
        // The mark is measured before the step, while it is still the element that follows the
        // place.
        width += mark.GetWidthVisible();
        const search = new CParagraphSearchPos();
        if (!(isForward ? this.Get_RightPos(search, place, false) : this.Get_LeftPos(search, place))) break;
        place = search.Pos;
      }
      return { place, width };
    };
    const left = walk(false);
    const right = walk(true);
    // A positive difference favours the right: widths 4 and 6 choose the left with difference 0,
    // but with 1 they become 5 and 5, and a tie goes right. Outside a mark both places are the
    // given position.
    return left.width + difference < right.width - difference ? left.place : right.place;
  },

  // Run elements beside a place

  GetNextRunElements(collector: CParagraphRunElements): void {
    collectNextElements(this.Content, collector, true, 0);
  },

  GetPrevRunElements(collector: CParagraphRunElements): void {
    collectPrevElements(this.Content, collector, true, 0);
  },

  GetNextRunElement(position?: CParagraphContentPos): CRunElementBase | null {
    const collector = new CParagraphRunElements(position ?? this.Get_ParaContentPos(), 1);
    // Elements of equations must be collected too, since isInCombiningMark also accepts math text.
    // This has to be set before the walk fills the collector.
    collector.SetSkipMath(false);
    this.GetNextRunElements(collector);
    return collector.Elements[0] ?? null;
  },

  GetPrevRunElement(position?: CParagraphContentPos): CRunElementBase | null {
    const collector = new CParagraphRunElements(position ?? this.Get_ParaContentPos(), 1);
    collector.SetSkipMath(false);
    this.GetPrevRunElements(collector);
    return collector.Elements[0] ?? null;
  },

  // Kinds of items

  Internal_FindForward(start: number, types: readonly number[]): { LetterPos: number; Found: boolean; Type?: number } {
    return this.findItem(start, types, 1);
  },

  Internal_FindBackward(start: number, types: readonly number[]): { LetterPos: number; Found: boolean; Type?: number } {
    return this.findItem(start, types, -1);
  },

  findItem(
    start: number,
    types: readonly number[],
    step: number,
  ): { LetterPos: number; Found: boolean; Type?: number } {
    let type = this.Content[start]?.Type;
    if (type === undefined) return { LetterPos: start, Found: false };
    for (let index = start; ; index += step) {
      const item = this.Content[index];
      // The start item is tested first, and running off either end of the list stops the search.
      // LetterPos is then one past the edge, -1 or the length of Content, and Type is that of the
      // last item passed.
      if (!item) return { LetterPos: index, Found: false, Type: type };
      type = item.Type;
      if (types.includes(type)) return { LetterPos: index, Found: true, Type: type };
    }
  },
});
