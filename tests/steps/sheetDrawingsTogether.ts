/*
 * Lets two people draw on the same workbook, each through a member of his own, while a session
 * passes their changes on at random moments. After each act it checks that no drawing vanished
 * unasked and that no connector on the visible sheet hangs loose. At the end the session settles,
 * both must see the same picture, and the record of fates must agree with what is there. Then
 * everything is taken back and compared with the state at the start.
 */
import type { DrawingObjectsController } from '#pravik/common/interaction/DrawingObjectsController.ts';
import { isConnector } from '#pravik/common/shapes/connectors/connectionParams.ts';
import type { CGraphicObjectBase } from '#pravik/common/shapes/objects/CGraphicObjectBase.ts';
import { CGroupShape } from '#pravik/common/shapes/objects/CGroupShape.ts';
import { textsOf } from '#pravik/common/shapes/objects/text/drawingTexts.ts';
import { CMouseEventHandler } from '#pravik/common/view/pointer/mouse.ts';
import { Session } from '../coediting/coEditingSession.ts';
import { stopClock } from './clock.ts';
import { looseEnd, sitesOf } from './connectors.ts';
import { Fates } from './fates.ts';
import type { Random } from './sheetSteps.ts';
import { isAlike } from './slidePaintings.ts';
import { compareAll, differenceToStart, Member, takeAllBack } from './workbookTogether.ts';

// Two people draw on the same sheets at once. Nothing that they have drawn is lost or there twice, connectors lead to what they
// join, everybody sees the same, and once both have taken everything back, the workbook is as it was.

type Engine = typeof import('./sheetDrawingsTogether.ts');
interface Step {
  readonly who: number;
  readonly do: string;
  /** Chooses among what is there, and how far things go. */
  readonly at: number;
}

const people = ['a', 'b'];
/** More would only lie over each other. */
const mostDrawings = 7;

/**
 * An empty list gives undefined, since the remainder by zero is no index. Callers have to allow
 * for that.
 */
const among = <T>(list: readonly T[], at: number): T | undefined => list[at % list.length];
/**
 * A group counts as its members, at any depth, and not as a thing of its own. Grouping and
 * ungrouping therefore lose nothing and add nothing.
 */
const partsOf = (drawing: CGraphicObjectBase): CGraphicObjectBase[] =>
  drawing instanceof CGroupShape ? drawing.spTree.flatMap(partsOf) : [drawing];

type Act = (drawer: Drawer, at: number) => unknown;
/**
 * The only acts after which drawings may be missing; run reports a loss after any other. A new act
 * that removes drawings belongs here.
 */
const removals: Readonly<Record<string, Act>> = {
  remove: (drawer, at) => drawer.drawings.length && drawer.pick(at).remove(),
  undo: ({ api }) => api.Undo(),
  redo: ({ api }) => api.Redo(),
};
const acts: Readonly<Record<string, Act>> = {
  ...removals,
  add: ({ drawings, controller }, at) =>
    drawings.length < mostDrawings && controller.addUsualShape(at % 2 ? 'rect' : 'ellipse'),
  // Draws with the mouse from one site to another, as a person would. One number makes both
  // choices: with 8 sites, 20 starts at site 20 % 8 = 4 and ends at 20 >> 3 = 2. The new shape has
  // to be announced before the button goes down.
  connect: ({ drawings, controller }, at) => {
    const sites = sitesOf(drawings.flatMap(partsOf));
    const [from, to] = [among(sites, at), among(sites, at >> 3)];
    if (!from || !to) return;
    controller.resetSelection();
    controller.startTrackNewShape(at % 3 ? 'straightConnector1' : 'bentConnector3');
    const mouse = Object.assign(new CMouseEventHandler(), { ClickCount: 1, IsLocked: true });
    controller.onMouseDown(mouse, from.x, from.y, 0);
    // A detour on the way, so that the end is dragged to its site and not set there at once.
    controller.onMouseMove(mouse, (from.x + to.x) / 2, to.y + 3, 0);
    controller.onMouseMove(mouse, to.x, to.y, 0);
    controller.onMouseUp(mouse, to.x, to.y, 0);
  },
  // The offset can be negative: 120 moves by 10 and 4, but 0 by -10 and -5.
  move: (drawer, at) => drawer.pick(at).moveSelectedObjects((at % 50) - 10, (at % 37) - 5),
  moveSome: (drawer, at) => drawer.pickSome(at).moveSelectedObjects(at % 40, at % 27),
  moveMember: (drawer, at) => drawer.pickMember(at)?.moveSelectedObjects(at % 30, at % 20),
  turn: (drawer, at) => drawer.pick(at).turnDrawings(at % 360),
  group: (drawer, at) => drawer.pickSome(at).createGroup(),
  ungroup: (drawer, at) => drawer.pickSome(at).unGroup(),
  toFront: (drawer, at) => drawer.pick(at).bringToFront(),
  toBack: (drawer, at) => drawer.pick(at).sendToBack(),
  write: ({ api, drawings }, at) => {
    const text = among([...textsOf(drawings)], at);
    const { texts } = api.view.objectRender;
    if (!text) return;
    texts.enter(text);
    texts.EnterText(`w${at % 10}`);
    // Leaves the text again, so that the next act does not find it still being edited.
    texts.stopText();
  },
  insertRows: ({ api }, at) => {
    api.view.select(api.view.metrics!.wholeCell(at % 12, 0));
    api.kwe_insertCells('rows');
  },
  otherSheet: ({ api }, at) => api.view.showSheet(at % 2),
};
const often = ['add', 'add', 'connect', 'connect', 'move', 'move', 'group', 'undo'];

/** Somebody who draws in an editor of his own. */
export class Drawer extends Member {
  act(name: string, at: number): void {
    acts[name]!(this, at);
  }
  /** The drawings of the sheet that he sees, as they stand. */
  get drawings(): readonly CGraphicObjectBase[] {
    return this.api.view.objectRender.getDrawingObjects();
  }
  /** The same, where nothing is selected. */
  get controller(): DrawingObjectsController {
    // Reading this has effects: it ends text editing and drops the selection. Read it once and
    // keep the result, as select does, or what has just been selected is lost.
    const { texts, controller } = this.api.view.objectRender;
    texts.stopText();
    controller.resetSelection();
    return controller;
  }
  private select(drawings: readonly CGraphicObjectBase[]): DrawingObjectsController {
    const { controller } = this;
    for (const drawing of drawings) controller.selectMember(drawing, 0);
    return controller;
  }
  /**
   * Without any drawing the selection stays empty, and the act is still called on the controller.
   */
  pick(at: number): DrawingObjectsController {
    return this.select([among(this.drawings, at) ?? []].flat());
  }
  /**
   * The bits of at + 1 say which drawings to take: 4 gives 5, binary 101, so the first and the
   * third. If the bits lie beyond the drawings, none is taken.
   */
  pickSome(at: number): DrawingObjectsController {
    return this.select(this.drawings.filter((_, index) => (at + 1) & (1 << index)));
  }
  /**
   * The low bits choose the group and at >> 3 its member, so that the two choices differ. Without
   * a group there is null, and the act does nothing.
   */
  pickMember(at: number): DrawingObjectsController | null {
    const group = among(
      this.drawings.filter((one) => one instanceof CGroupShape),
      at,
    );
    return group ? this.select([among(group.spTree, at >> 3)!]) : null;
  }

  /**
   * The view answers only for the sheet it shows, so each is shown in turn. Afterwards the one
   * shown before comes back, as later acts depend on it.
   */
  private onEachSheet<T>(look: () => T): T[] {
    const { view, workbook } = this.api;
    const shown = view.sheet!.getIndex();
    const seen = workbook!.aWorksheets.map((_, index) => {
      view.showSheet(index);
      return look();
    });
    view.showSheet(shown);
    return seen;
  }
  /** The numbers of all that is drawn. */
  get things(): string[] {
    // Read from the workbook and not from the view, so this covers all sheets without switching
    // and leaves the selection as it is.
    const { aWorksheets } = this.api.workbook!;
    const objects = aWorksheets.flatMap(({ Drawings }) => Drawings.flatMap(({ graphicObject }) => graphicObject ?? []));
    return objects.flatMap(partsOf).map((one) => `${isConnector(one) ? 'line' : 'shape'} ${one.getFormatId()}`);
  }
  /** Where everything stands, and what it says. */
  get picture(): string {
    const describe = (one: CGraphicObjectBase): string => {
      // Two decimals, so that tiny differences in calculation seldom show.
      const frame = Object.values(one.getFrame()).map((value) => Number(value).toFixed(2));
      const inner =
        one instanceof CGroupShape ? one.spTree.map(describe) : [...textsOf([one])].map((text) => text.GetText());
      return `${one.getFormatId()} ${frame.join(' ')} ( ${inner.join(' ').trim()} )`;
    };
    return this.onEachSheet(() => this.drawings.map(describe).join('\n')).join('\n\n');
  }
  /** On the sheet that he sees. */
  get looseEnd(): string | undefined {
    return looseEnd(this.drawings.flatMap(partsOf));
  }
  get anyLooseEnd(): string | undefined {
    return this.onEachSheet(() => this.looseEnd).find((one) => one);
  }
}

/** Only some acts come in a run, again and again: so they meet. */
const chosen = new WeakMap<Random, readonly string[]>();
/**
 * Eight frequent names and four drawn at random are kept for each generator. As the keys are held
 * weakly, the choice goes when its generator does.
 */
function namesFor(random: Random): readonly string[] {
  const known = chosen.get(random);
  if (known) return known;
  const all = Object.keys(acts);
  const names = [...often, ...Array.from({ length: 4 }, () => among(all, random(1000))!)];
  chosen.set(random, names);
  return names;
}
export function anyStep(random: Random): Step {
  // Of six cases 0 tells, 1 takes and the other four draw, so about a third of the steps exchange
  // changes.
  const kind = random(6);
  const name = kind > 1 ? among(namesFor(random), random(1000))! : kind ? 'take' : 'tell';
  return { who: random(people.length), do: name, at: random(1000) };
}

class WatchedSession extends Session {
  constructor(private readonly fates: Fates) {
    super();
  }
  override tell(member: Drawer, end?: number): void {
    // The number of losses has to be read before telling, because the member's own count may grow
    // meanwhile. If it does, whatever this exchange changed among the drawings is excused and not
    // held against anybody.
    const [{ losses }, before] = [member, member.things];
    super.tell(member, end);
    if (member.losses > losses) this.fates.excuse(before, member.things);
  }
}

export async function run(
  steps: readonly Step[],
  engineOf: (name: string) => Promise<Engine>,
): Promise<string | undefined> {
  stopClock();
  const problems: unknown[] = [];
  console.error = (...problem) => void problems.push(...problem);
  const members: Drawer[] = [];
  for (const name of people) members.push(await (await engineOf(name)).Drawer.join(name));
  const [first, second] = members as [Drawer, Drawer];
  const start = first.state;
  const fates = new Fates(first.things);
  const session = new WatchedSession(fates);
  for (const { who, do: name, at } of steps) {
    const member = members[who]!;
    // These two belong to the session and not to a person's acts, so the checks below are skipped.
    if (name === 'tell' || name === 'take') {
      session[name](member);
      continue;
    }
    const before = member.things;
    try {
      member.act(name, at);
    } catch (error) {
      return `throws: ${name}: ${(error as Error).stack}`;
    }
    const after = member.things;
    const lost = before.filter((thing) => !after.includes(thing));
    if (lost.length && !(name in removals)) return `gone: ${name} removes ${lost}`;
    fates.note(member.name, name, before, after);
    const loose = member.looseEnd;
    if (loose) return `loose after ${name}: ${loose}`;
  }
  // Pictures are compared first, as they say most about a difference; the rest of the workbook and
  // the logged errors follow only if they are alike.
  const compare = (): string | undefined => {
    const [picture, other] = [first.picture, second.picture];
    return isAlike(picture, other) ? compareAll(members, problems) : `picture: ${picture}\n---- or\n${other}`;
  };
  session.settle(members);
  const loose = first.anyLooseEnd;
  // The first finding wins. Here all sheets are searched for loose ends, while after each act only
  // the visible one was.
  const broken = compare() ?? fates.judge(first.things) ?? (loose && `loose: ${loose}`);
  if (broken) return `${broken}\n${first.picture}`;
  // Both must agree again after taking everything back, and only then is one of them compared with
  // the start. Undefined means that all of it held.
  return takeAllBack(session, members, steps.length) ?? compare() ?? differenceToStart(start, first);
}
