/** What an action asks for when it begins: bits of its flags. */
export const ACTION_FLAGS = {
  RECALCULATE: 0x01,
  UPDATE_SELECTION: 0x02,
  UPDATE_INTERFACE: 0x04,
  UPDATE_RULERS: 0x08,
  UPDATE_UNDO_REDO: 0x10,
  UPDATE_TRACKS: 0x20,
  SCROLL_TO_TARGET: 0x40,
  UPDATEALL_RECALCULATE: 0x7f,
  UPDATEALL_RECALCULATE_NOSCROLL: 0x3f,
} as const;

/** What an action collects, to be done once when it ends. */
export class DocumentAction {
  /** An action is open. */
  Start = false;
  /** How many actions within it are open. */
  Depth = 0;
  /** The undo points that it has opened. */
  PointsCount = 0;
  Description = 0;
  Recalculate = false;
  UpdateSelection = false;
  UpdateInterface = false;
  UpdateRulers = false;
  UpdateUndoRedo = false;
  UpdateTracks = false;
  UpdatePlaceholders = false;
  ScrollToTarget = true;
  /** The pages to paint anew; -1 stands for all of them. */
  Redraw: { Start: number | undefined; End: number | undefined } = { Start: undefined, End: undefined };
  /** Steps that have to follow from what was changed, by their names: each is done once. */
  readonly Additional = new Map<string, () => void>();
  /** What was changed must not stand. */
  CancelAction = false;
  /** An undo or a redo is open. */
  UndoRedo = false;
  /** The collected updates are being done. */
  UpdateStates = false;

  begin(description: number, hasPoint: boolean, flags: number | null | undefined): void {
    const has = (flag: number): boolean => ((flags ?? 0) & flag) !== 0;
    Object.assign(this, {
      Start: true,
      Depth: 0,
      PointsCount: hasPoint ? 1 : 0,
      Description: description,
      Recalculate: has(ACTION_FLAGS.RECALCULATE),
      UpdateSelection: has(ACTION_FLAGS.UPDATE_SELECTION),
      UpdateInterface: has(ACTION_FLAGS.UPDATE_INTERFACE),
      UpdateRulers: has(ACTION_FLAGS.UPDATE_RULERS),
      UpdateUndoRedo: has(ACTION_FLAGS.UPDATE_UNDO_REDO),
      UpdateTracks: has(ACTION_FLAGS.UPDATE_TRACKS),
      ScrollToTarget: flags === null || flags === undefined || has(ACTION_FLAGS.SCROLL_TO_TARGET),
      Redraw: { Start: undefined, End: undefined },
    });
    this.Additional.clear();
  }

  /** Joins pages with those that are to be painted already. */
  addPages(start?: number, end?: number): void {
    const { Redraw } = this;
    if (start === undefined || end === undefined || Redraw.Start === -1) {
      Object.assign(Redraw, { Start: -1, End: -1 });
      return;
    }
    Redraw.Start = Math.min(Redraw.Start ?? start, start);
    Redraw.End = Math.max(Redraw.End ?? end, end);
  }
}
