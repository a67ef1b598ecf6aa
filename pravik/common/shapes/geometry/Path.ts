/*
 * Keeps a geometry path as editable commands, computes drawable coordinates from them, and answers
 * questions about the result: hits, rectangle shape, closure, arrow directions and sub-paths. The
 * builder methods fill the definition list, `recalculate` turns it into computed commands, and
 * drawing, bounds and hit tests work on those. `recalculate` therefore has to run after the
 * definition changes, including after an undo, because neither setters nor change records refresh
 * the computed list. Setters and builders report to the shared `History` through the change
 * classes at the end, which write to the fields directly when undone or redone. The binary methods
 * carry the definition alone, so a path that was read also needs `recalculate`.
 */
import {
  historyitem_PathAddPathCommand,
  historyitem_PathSetExtrusionOk,
  historyitem_PathSetFill,
  historyitem_PathSetPathH,
  historyitem_PathSetPathW,
  historyitem_PathSetStroke,
} from '../../base/codes/historyItems.ts';
import { historyitem_type_Path } from '../../base/codes/objectTypes.ts';
import { History } from '../../base/globals.ts';
import { registerObjectClass } from '../../base/ids/objectClasses.ts';
import type { CMemory } from '../../base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../base/memory/FT_Stream2.ts';
import { bool, long, text } from '../../base/records/kinds.ts';
import { CBaseFormatObject } from '../../format/base/CBaseObject.ts';
import { CMatrix } from '../../graphics/CMatrix.ts';
import { CChangesBase, registerChange } from '../../history/changes/CChangesBase.ts';
import { propertyChange } from '../../history/changes/CChangesBaseProperty.ts';
import { ExecuteNoHistory } from '../../history/ExecuteNoHistory.ts';
import { ArcToCurvers, HitToArc } from './arcs.ts';
import {
  arcTo,
  bezier3,
  bezier4,
  close,
  ellipticalArcTo,
  lineTo,
  moveTo,
  operandNames,
  type PathCommand,
  type PathCommandInfo,
} from './commands.ts';
import { getClosestIntersectionWithPath, type Point } from './curves.ts';
import { cToRad, type GuideTable, guideOrNumber } from './formulas.ts';
import { type HitCanvas, HitInBezier3, HitInBezier4, HitInLine, isInPath } from './hit.ts';
import type { PathPainter, PathTracer } from './painter.ts';
import {
  commandEnd,
  curveThrough,
  ellipseThrough,
  getNonDuplicateCommands,
  getPathEndPoint,
} from './pathAlgorithms.ts';

export type PathFillMode = 'norm' | 'none' | 'lighten' | 'lightenLess' | 'darken' | 'darkenLess';

/** A finished corner may miss its partner by this much, in millimetres. */
const cornerTolerance = 1e-4;
/**
 * Coordinates come from scaled floating-point products, so corners meant to coincide may differ in
 * the last digits and are not compared with `===`.
 */
const isNear = (first: number, second: number): boolean => Math.abs(first - second) <= cornerTolerance;

/** An ellipse without a width or a height is a hair thick: its arcs run along a line, and do not vanish. */
const neverFlat = (width: number, height: number): [width: number, height: number] => {
  // The hair is a millionth of the larger side: 100 by 0 becomes 100 by 0.0001. When both are zero
  // the hair is zero too, and both stay zero.
  const hair = Math.max(width, height) * 1e-6;
  return [Math.abs(width) < hair ? hair : width, Math.abs(height) < hair ? hair : height];
};

/** The angles of an arc whose path is stretched: they point at places on the arc, and those move. */
function scaledArc(start: number, sweep: number, scaleX: number, scaleY: number): { stAng: number; swAng: number } {
  // Equal scales leave every direction as it is, so the trigonometry can be skipped.
  if (scaleX === scaleY) return { stAng: start, swAng: sweep };
  const turned = (angle: number): number => {
    const [sin, cos] = [Math.sin(angle), Math.cos(angle)];
    // Only the difference between the stretched and the plain direction is added, because `atan2`
    // alone would lose whole turns. With scales 2 and 1, 45° becomes 45 + 26.57 − 45 = 26.57°.
    return angle + Math.atan2(sin * scaleY, cos * scaleX) - Math.atan2(sin, cos);
  };
  const stAng = turned(start);
  // The sweep is the distance between the two moved ends, not a scaled sweep. From 45° over 90° at
  // scales 2 and 1, the ends move to 26.57° and 153.43°, so the sweep becomes 126.87°. A full turn
  // stays a full turn.
  return { stAng, swAng: turned(start + sweep) - stAng };
}

/**
 * One path of a geometry. It keeps its commands twice: as they were defined, by guide names or whole numbers, and
 * computed in millimetres for the size of the last recalculation.
 */
export class Path extends CBaseFormatObject {
  stroke = true;
  extrusionOk = false;
  /**
   * Held as plain text, so the type does not limit it to the modes of `PathFillMode`. The value
   * 'none' is tested here: it takes the path out of inner hits and out of drawing for a bounds
   * check.
   */
  fill: string = 'norm';
  /** The size of the path's own coordinate space; without it the coordinates are the object's. */
  pathW: number | undefined = undefined;
  pathH: number | undefined = undefined;
  /**
   * The definition: operands are kept as text, so that a guide name is resolved anew at each
   * recalculation. Equality, copying and the binary form rest on this list.
   */
  ArrPathCommandInfo: PathCommandInfo[] = [];
  /**
   * The computed commands, empty until `recalculate` or a conversion fills them. `recalculate`
   * replaces the array as a whole, so a reference taken earlier goes stale.
   */
  ArrPathCommand: PathCommand[] = [];

  override getObjectType(): number {
    return historyitem_type_Path;
  }

  setStroke(stroke: boolean): void {
    // The change is made before the assignment because it needs the old value for undo. The other
    // setters keep the same order.
    History.Add(new CChangesPathStroke(this, this.stroke, stroke));
    this.stroke = stroke;
  }

  setExtrusionOk(extrusionOk: boolean): void {
    History.Add(new CChangesPathExtrusionOk(this, this.extrusionOk, extrusionOk));
    this.extrusionOk = extrusionOk;
  }

  setFill(fill: string): void {
    History.Add(new CChangesPathFill(this, this.fill, fill));
    this.fill = fill;
  }

  setPathW(pathW: number | undefined): void {
    History.Add(new CChangesPathW(this, this.pathW, pathW));
    this.pathW = pathW;
  }

  setPathH(pathH: number | undefined): void {
    History.Add(new CChangesPathH(this, this.pathH, pathH));
    this.pathH = pathH;
  }

  /** Adds a definition command of a kind with its operands in the order of `operandNames`. */
  private addCommand(id: number, operands: readonly string[]): void {
    const command: PathCommandInfo = { id };
    // Operands are matched to names by position, so each builder has to pass them in the order of
    // that table. A kind without an entry is stored with its id alone.
    operandNames[id]?.forEach((name, index) => {
      command[name] = String(operands[index]);
    });
    if (History.CanAddChanges()) {
      // The index is the list length before the push, which is the place where the command is
      // about to stand. Taken after the push, it would make undo remove the wrong entry.
      History.Add(new CChangesDrawingsAddPathCommand(this, command, this.ArrPathCommandInfo.length));
    }
    this.ArrPathCommandInfo.push(command);
  }

  moveTo(x: string, y: string): void {
    this.addCommand(moveTo, [x, y]);
  }

  lnTo(x: string, y: string): void {
    this.addCommand(lineTo, [x, y]);
  }

  arcTo(wR: string, hR: string, stAng: string, swAng: string): void {
    // The height radius goes before the width radius here, the reverse of the parameters, since
    // `addCommand` assigns by position.
    this.addCommand(arcTo, [hR, wR, stAng, swAng]);
  }

  quadBezTo(x0: string, y0: string, x1: string, y1: string): void {
    this.addCommand(bezier3, [x0, y0, x1, y1]);
  }

  cubicBezTo(x0: string, y0: string, x1: string, y1: string, x2: string, y2: string): void {
    this.addCommand(bezier4, [x0, y0, x1, y1, x2, y2]);
  }

  /** The arc to (x, y) through (a, b), on an ellipse turned by c whose axes are as d to 1 (in thousandths). */
  ellipticalArcTo(x: string, y: string, a: string, b: string, c: string, d: string): void {
    this.addCommand(ellipticalArcTo, [x, y, a, b, c, d]);
  }

  close(): void {
    this.addCommand(close, []);
  }

  /**
   * Computes the commands in millimetres from a guide table that was evaluated for the object's size.
   * @param unit how many of the table's units a millimetre has
   */
  recalculate(gdLst: GuideTable, unit = 1): void {
    // Without this, an object of no width but with its own path width would get a scale of 0, and
    // all its x coordinates and horizontal radii would collapse.
    const [w, h] = neverFlat(gdLst['w'] ?? 0, gdLst['h'] ?? 0);
    // A missing or zero path width means the coordinates are already in the table's units and only
    // need dividing by `unit`. With w = 7200000, a path width of 21600 and 36000 units per
    // millimetre, x = 10800 gives 100 mm.
    const scaleX = (this.pathW ? w / this.pathW : 1) / unit;
    const scaleY = (this.pathH ? h / this.pathH : 1) / unit;
    const commands: PathCommand[] = [];
    let current: Point = { x: 0, y: 0 };
    // `start` is the point a close returns to; `current` is where the next arc begins. Both are in
    // scaled coordinates.
    let start = current;
    for (const info of this.ArrPathCommandInfo) {
      // An operand that yields no usable number counts as 0, so NaN does not spread into the
      // computed commands.
      const value = (name: string): number => guideOrNumber(info[name] as string | undefined, gdLst) || 0;
      const x = (name: string): number => value(name) * scaleX;
      const y = (name: string): number => value(name) * scaleY;
      switch (info.id) {
        case moveTo:
        case lineTo:
          commands.push({ id: info.id, X: x('X'), Y: y('Y') });
          break;
        case bezier3:
          commands.push({ id: bezier3, X0: x('X0'), Y0: y('Y0'), X1: x('X1'), Y1: y('Y1') });
          break;
        case bezier4:
          commands.push({ id: bezier4, X0: x('X0'), Y0: y('Y0'), X1: x('X1'), Y1: y('Y1'), X2: x('X2'), Y2: y('Y2') });
          break;
        case arcTo: {
          // The radii are guarded again after scaling, because a definition can give a zero radius
          // even when the object itself has a size.
          const [wR, hR] = neverFlat(x('wR'), y('hR'));
          commands.push({
            id: arcTo,
            stX: current.x,
            stY: current.y,
            wR,
            hR,
            ...scaledArc(value('stAng') * cToRad, value('swAng') * cToRad, scaleX, scaleY),
          });
          break;
        }
        case ellipticalArcTo: {
          const end = { x: x('x'), y: y('y') };
          const control = { x: x('a'), y: y('b') };
          // The axis ratio is given in thousandths, so 2000 means 2. A ratio of zero or one that
          // is missing falls back to 1, a circle.
          const ellipse = ellipseThrough(current, end, control, value('c') * cToRad, value('d') / 1000 || 1);
          // The elliptical arc is replaced by simpler commands at this point, which is why replay
          // and hit tests have no case for it. Where no ellipse fits the three points, a straight
          // line still reaches the end, so the following commands start from the right place.
          if (ellipse) commands.push(...curveThrough(ellipse));
          else commands.push({ id: lineTo, X: end.x, Y: end.y });
          break;
        }
        case close:
          commands.push({ id: close });
          break;
      }
      const last = commands.at(-1);
      // Definitions of an unknown kind add nothing, so the list can still be empty here.
      if (!last) continue;
      // A close has no end point of its own, so the pen goes back to the start of the current
      // sub-path. A command following it without a move continues from there.
      current = commandEnd(last) ?? start;
      if (last.id === moveTo) start = current;
    }
    this.ArrPathCommand = commands;
  }

  /** Replays the computed commands; answers whether anything but closes was among them. */
  private trace(tracer: PathTracer): boolean {
    let draws = false;
    for (const command of this.ArrPathCommand) {
      // A path made of closes alone has nothing to paint, and `draw` uses the answer to leave out
      // the fill and stroke call.
      draws ||= command.id !== close;
      switch (command.id) {
        case moveTo:
          tracer._m(command.X, command.Y);
          break;
        case lineTo:
          tracer._l(command.X, command.Y);
          break;
        case bezier3:
          tracer._c2(command.X0, command.Y0, command.X1, command.Y1);
          break;
        case bezier4:
          tracer._c(command.X0, command.Y0, command.X1, command.Y1, command.X2, command.Y2);
          break;
        case arcTo:
          // The arc is handed to the tracer piecewise as curves, so a tracer needs no arc method.
          ArcToCurvers(tracer, command.stX, command.stY, command.wR, command.hR, command.stAng, command.swAng);
          break;
        case close:
          tracer._z();
          break;
      }
    }
    return draws;
  }

  draw(painter: PathPainter): void {
    // Unfilled paths are left out when the painter only gathers bounds. `check_bounds` makes no
    // such exception and traces them as well.
    if (painter.bIsCheckBounds && this.fill === 'none') return;
    painter._s();
    // Tracing has to come first: it lays the path down in the painter, and the call in the body
    // then paints it. The stroke needs both the path's own flag and a painter that does not
    // suppress strokes.
    if (this.trace(painter)) painter.drawFillStroke(true, this.fill, this.stroke && !painter.bIsNoStrokeAttack);
    painter._e();
  }

  /** Traces the path without painting it. */
  check_bounds(checker: PathTracer): void {
    this.trace(checker);
  }

  /** Whether a point lies in the filled area. */
  hitInInnerArea(canvas: HitCanvas, x: number, y: number): boolean {
    // The canvas test gets the replay as a callback, so the area tested has the same outline as
    // the one drawn.
    return this.fill !== 'none' && isInPath(canvas, x, y, (tracer) => this.trace(tracer));
  }

  /** The index of the command whose line a point touches, or −1. */
  hitCommand(canvas: HitCanvas, x: number, y: number): number {
    let from: Point = { x: 0, y: 0 };
    let start = from;
    // The callback carries the pen position from one command to the next, so it depends on
    // `findIndex` visiting them in order. The search stops at the first hit, and where lines
    // overlap the earlier command wins.
    return this.ArrPathCommand.findIndex((command) => {
      const to = commandEnd(command) ?? start;
      // The previous point is saved before `from` moves on, because the branches below need both
      // ends of the segment.
      const before = from;
      from = to;
      switch (command.id) {
        case moveTo:
          start = to;
          // A move draws no line, so it cannot be touched; it only sets the point that a later
          // close runs back to.
          return false;
        case lineTo:
        case close:
          // A close is tested as the straight line from the pen to the sub-path's start, since
          // `to` falls back to `start` for it.
          return HitInLine(canvas, x, y, before.x, before.y, to.x, to.y);
        case bezier3:
          return HitInBezier3(canvas, x, y, before.x, before.y, command.X0, command.Y0, to.x, to.y);
        case bezier4:
          return HitInBezier4(
            canvas,
            x,
            y,
            before.x,
            before.y,
            command.X0,
            command.Y0,
            command.X1,
            command.Y1,
            to.x,
            to.y,
          );
        case arcTo:
          return HitToArc(canvas, x, y, command.stX, command.stY, command.wR, command.hR, command.stAng, command.swAng);
        default:
          return false;
      }
    });
  }

  /** Whether a point touches the outline. */
  hitInPath(canvas: HitCanvas, x: number, y: number): boolean {
    return this.hitCommand(canvas, x, y) >= 0;
  }

  /** Whether the path is an upright rectangle. */
  isSmartRect(): boolean {
    const [first, second, third, fourth, last] = this.ArrPathCommand;
    // Exactly five commands qualify: a move, three lines, and a last command that returns to the
    // first corner.
    if (this.ArrPathCommand.length !== 5 || first?.id !== moveTo || !last) return false;
    if (second?.id !== lineTo || third?.id !== lineTo || fourth?.id !== lineTo) return false;
    const corners = [first, second, third, fourth];
    // The first side decides the pattern; after it, upright and level sides have to alternate.
    const isVerticalFirst = isNear(first.X, second.X);
    const alternates = corners.every((corner, index) => {
      // The modulo makes the fourth corner's neighbour the first one, so the returning side is
      // checked as well. For (0,0), (0,10), (20,10), (20,0) the sides share x, y, x and y in turn,
      // which is a rectangle.
      const next = corners[(index + 1) % 4]!;
      return (index % 2 === 0) === isVerticalFirst ? isNear(corner.X, next.X) : isNear(corner.Y, next.Y);
    });
    return (
      alternates && (last.id === close || (last.id === lineTo && isNear(last.X, first.X) && isNear(last.Y, first.Y)))
    );
  }

  /** Whether another path has the same definition. */
  isEqual(other: Path | null | undefined): boolean {
    if (!other) return false;
    // Definitions are compared as text, not by computed position. A guide name and a number that
    // come to the same value still count as different.
    const [own, others] = [this.ArrPathCommandInfo, other.ArrPathCommandInfo];
    return (
      this.stroke === other.stroke &&
      this.extrusionOk === other.extrusionOk &&
      this.fill === other.fill &&
      this.pathH === other.pathH &&
      this.pathW === other.pathW &&
      own.length === others.length &&
      own.every((command, index) => {
        const second = others[index]!;
        return (
          command.id === second.id && (operandNames[command.id] ?? []).every((name) => command[name] === second[name])
        );
      })
    );
  }

  isClosed(epsilon?: number): boolean {
    // One close anywhere in the path is enough, even if another sub-path stays open.
    if (this.ArrPathCommand.some((command) => command.id === close)) return true;
    const first = this.ArrPathCommand.find((command) => command.id === moveTo || command.id === lineTo);
    const start = first && commandEnd(first);
    const end = getPathEndPoint(this.ArrPathCommand);
    // Without a tolerance, only an explicit close counts. With one, the first move or line point
    // is compared with the path's end on each axis separately; a tolerance of 0 asks for exact
    // equality.
    if (typeof epsilon !== 'number' || !start || !end) return false;
    return Math.abs(start.x - end.x) <= epsilon && Math.abs(start.y - end.y) <= epsilon;
  }

  /** Writes the path into another one with every curve as cubic pieces, transformed when a matrix is given. */
  convertToBezierCurves(target: Path, transform: CMatrix = new CMatrix(), isAppended = false): void {
    // When appending, commands go straight into the target's array, so the target has to be
    // another path: the replay would otherwise walk a list that it keeps growing. Without
    // appending, a new array is filled and assigned at the end.
    const commands: PathCommand[] = isAppended ? target.ArrPathCommand : [];
    const x = (px: number, py: number): number => transform.TransformPointX(px, py);
    const y = (px: number, py: number): number => transform.TransformPointY(px, py);
    // The pen is tracked in untransformed coordinates, because `_c2` computes its control points
    // from it and passes them to `_c`, which applies the matrix. A transformed pen would be
    // transformed twice.
    let current: Point = { x: 0, y: 0 };
    let start = current;
    const go = (to: Point): void => {
      current = to;
    };
    this.trace({
      _m(px, py) {
        start = { x: px, y: py };
        go(start);
        commands.push({ id: moveTo, X: x(px, py), Y: y(px, py) });
      },
      _l(px, py) {
        go({ x: px, y: py });
        commands.push({ id: lineTo, X: x(px, py), Y: y(px, py) });
      },
      _c(x1, y1, x2, y2, x3, y3) {
        go({ x: x3, y: y3 });
        commands.push({
          id: bezier4,
          X0: x(x1, y1),
          Y0: y(x1, y1),
          X1: x(x2, y2),
          Y1: y(x2, y2),
          X2: x(x3, y3),
          Y2: y(x3, y3),
        });
      },
      _c2(x1, y1, x2, y2) {
        // A quadratic curve equals a cubic one whose control points lie two thirds of the way from
        // each end to the single control point. On one axis, from 0 over 3 to 6, they are 2 and 4.
        const towards = (from: number, to: number): number => from + (2 / 3) * (to - from);
        const { x: x0, y: y0 } = current;
        // `this` is the tracer object, so the replay has to call `_c2` as a method and not as a
        // detached function.
        this._c(towards(x0, x1), towards(y0, y1), towards(x2, x1), towards(y2, y1), x2, y2);
      },
      _z() {
        go(start);
        commands.push({ id: close });
      },
    });
    // Only the computed commands are set. The target's definition is untouched, and recalculating
    // the target would replace this result.
    target.ArrPathCommand = commands;
  }

  /** The path cut wherever it lifts off, as cubic pieces. */
  getContinuousSubpaths(): Path[] {
    return ExecuteNoHistory(
      () => {
        // The working paths are temporary and are built with history off, so they leave no trace
        // in undo.
        const whole = new Path();
        this.convertToBezierCurves(whole, new CMatrix(), true);
        const subpaths: Path[] = [];
        for (const command of getNonDuplicateCommands(whole)) {
          // Each move opens a new piece. The second condition covers a path whose first command is
          // not a move, which would otherwise have no piece to go into. A close stays in the piece
          // it ends.
          if (command.id === moveTo || subpaths.length === 0) subpaths.push(new Path());
          subpaths.at(-1)!.ArrPathCommand.push(command);
        }
        return subpaths;
      },
      this,
      [],
    );
  }

  private arrowAngle(tip: Point | null, length: number | undefined, fromEnd: boolean): number | null {
    // A single command has no line along which a direction could be taken.
    if (!tip || this.ArrPathCommand.length <= 1) return null;
    // Without a length, a point very near the tip is used, which comes close to the direction of
    // the path at its end.
    const reach = typeof length === 'number' ? length : 0.01;
    const base = getClosestIntersectionWithPath(tip, reach, this.ArrPathCommand, fromEnd);
    // The angle runs from the point found on the path to the tip. With the tip at (10, 0) and that
    // point at (7, 0) it is atan2(0, 3), or 0°. When no such point is found, the answer is null.
    return base ? (Math.atan2(tip.y - base.y, tip.x - base.x) * 180) / Math.PI : null;
  }

  /** The direction in degrees in which a mark of that length points at the path's start; null when there is none. */
  getHeadArrowAngle(length?: number): number | null {
    const first = this.ArrPathCommand[0];
    return this.arrowAngle(first ? commandEnd(first) : null, length, false);
  }

  getTailArrowAngle(length?: number): number | null {
    return this.arrowAngle(getPathEndPoint(this.ArrPathCommand), length, true);
  }

  override fillObject(copy: this): void {
    // The copy is filled through its setters, so each step reaches the history. Commands are
    // appended to what the copy already has, so it should start empty, and it has no computed
    // commands until it is recalculated.
    copy.setStroke(this.stroke);
    copy.setExtrusionOk(this.extrusionOk);
    copy.setFill(this.fill);
    copy.setPathW(this.pathW);
    copy.setPathH(this.pathH);
    for (const { id, ...operands } of this.ArrPathCommandInfo) {
      copy.addCommand(
        id,
        (operandNames[id] ?? []).map((name) => String(operands[name])),
      );
    }
  }

  /** The definition, for records that keep a whole geometry. */
  Write_ToBinary(writer: CMemory): void {
    writer.WriteBool(this.stroke);
    writer.WriteBool(this.extrusionOk);
    writer.WriteString2(this.fill);
    for (const size of [this.pathW, this.pathH]) {
      // A flag goes before each size because undefined has no number of its own. `Read_FromBinary`
      // has to take the fields in exactly this order.
      writer.WriteBool(size !== undefined);
      if (size !== undefined) writer.WriteLong(size);
    }
    writer.WriteLong(this.ArrPathCommandInfo.length);
    for (const command of this.ArrPathCommandInfo) writeCommand(writer, command);
  }

  Read_FromBinary(reader: FT_Stream2): void {
    // Fields are set directly, without change records: reading builds the state and is not an edit
    // to undo.
    this.stroke = reader.GetBool();
    this.extrusionOk = reader.GetBool();
    this.fill = reader.GetString2();
    this.pathW = reader.GetBool() ? reader.GetLong() : undefined;
    this.pathH = reader.GetBool() ? reader.GetLong() : undefined;
    this.ArrPathCommandInfo = [];
    // The loop also ends when the data runs out, so a count larger than the stream holds cannot
    // keep it going.
    for (let count = reader.GetLong(); count > 0 && reader.cur < reader.size; count--) {
      this.ArrPathCommandInfo.push(readCommand(reader));
    }
  }
}
registerObjectClass(historyitem_type_Path, () => new Path());

function writeCommand(writer: CMemory, command: PathCommandInfo): void {
  writer.WriteLong(command.id);
  // No operand count is written. The reader derives it from the id, so altering the operand names
  // of a kind alters the stored format.
  for (const name of operandNames[command.id] ?? []) writer.WriteString2(String(command[name]));
}

function readCommand(reader: FT_Stream2): PathCommandInfo {
  const command: PathCommandInfo = { id: reader.GetLong() };
  for (const name of operandNames[command.id] ?? []) command[name] = reader.GetString2();
  return command;
}

/**
 * These change classes are constants set after `Path`. The setters reach them only when called, so
 * no setter may run while this module is still loading. Each callback writes the field directly,
 * which keeps undo from recording new changes, and an absent value falls back to the field's
 * default.
 */
const CChangesPathStroke = propertyChange(historyitem_PathSetStroke, bool, (path: Path, value) => {
  path.stroke = value ?? true;
});
const CChangesPathExtrusionOk = propertyChange(historyitem_PathSetExtrusionOk, bool, (path: Path, value) => {
  path.extrusionOk = value ?? false;
});
const CChangesPathFill = propertyChange(historyitem_PathSetFill, text, (path: Path, value) => {
  path.fill = value ?? 'norm';
});
const CChangesPathW = propertyChange(historyitem_PathSetPathW, long, (path: Path, value) => {
  path.pathW = value ?? undefined;
});
const CChangesPathH = propertyChange(historyitem_PathSetPathH, long, (path: Path, value) => {
  path.pathH = value ?? undefined;
});

/** A command added to a path's definition, or, reversed, one taken out. */
export class CChangesDrawingsAddPathCommand extends CChangesBase<Path> {
  /**
   * The place in the definition list, valid only while the list is as it was when the change was
   * made. Changes therefore have to be undone in the reverse of their order.
   */
  Index: number;
  Command: PathCommandInfo;
  bReverse: boolean;

  constructor(path: Path, command: PathCommandInfo = { id: close }, index = 0, isReverse = false) {
    super(path);
    this.Command = command;
    this.Index = index;
    this.bReverse = isReverse;
  }

  private apply(adds: boolean): void {
    // Inserting at the index, and not at the end, restores the order when a removal is undone. The
    // else branch removes whatever stands there without comparing it with `Command`.
    if (adds) this.Class.ArrPathCommandInfo.splice(this.Index, 0, this.Command);
    else this.Class.ArrPathCommandInfo.splice(this.Index, 1);
  }

  Undo(): void {
    // For an ordinary addition `bReverse` is false, so undo removes; for a reversed change it
    // inserts. An addition to a list of three has index 3: undo takes entry 3 out, and redo puts
    // it back.
    this.apply(this.bReverse);
  }

  Redo(): void {
    this.apply(!this.bReverse);
  }

  WriteToBinary(writer: CMemory): void {
    writer.WriteLong(this.Index);
    writer.WriteLong(this.Command.id);
    // The direction flag stands between the id and the operands, so this layout differs from that
    // of `writeCommand`, and the two cannot be swapped.
    writer.WriteBool(this.bReverse);
    for (const name of operandNames[this.Command.id] ?? []) writer.WriteString2(String(this.Command[name]));
  }

  ReadFromBinary(reader: FT_Stream2): void {
    this.Index = reader.GetLong();
    // The id has to be known before the operands, since it decides how many strings follow.
    const id = reader.GetLong();
    this.bReverse = reader.GetBool();
    this.Command = { id };
    for (const name of operandNames[id] ?? []) this.Command[name] = reader.GetString2();
  }

  CreateReverseChange(): CChangesDrawingsAddPathCommand {
    // The reversed change shares the command object with this one, whereas `Copy` makes its own.
    // The operands are strings, so a shallow copy is enough there.
    return new CChangesDrawingsAddPathCommand(this.Class, this.Command, this.Index, !this.bReverse);
  }

  Copy(): this {
    return new CChangesDrawingsAddPathCommand(this.Class, { ...this.Command }, this.Index, this.bReverse) as this;
  }
}
registerChange(historyitem_PathAddPathCommand, CChangesDrawingsAddPathCommand);
