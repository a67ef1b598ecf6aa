import type { CMatrix } from '../../graphics/CMatrix.ts';
import { type CaretPlace, type CaretView, CDrawingCollaborativeTarget } from './CDrawingCollaborativeTarget.ts';
import { type FindPerson, nameMarks, PersonMark } from './PersonMark.ts';

/** Pixels between a drawing and its frame, so that its own outline is seen. */
const frameGap = 3;

type Task = [
  id: string,
  shortId: string,
  x: number,
  y: number,
  size: number,
  page: number,
  transform: CMatrix | null | undefined,
];

/** A part of a page, in millimetres. */
export interface PageBox {
  readonly page: number;
  readonly x: number;
  readonly y: number;
  readonly w: number;
  readonly h: number;
}

/** The carets of all others in a text. They move when the view paints, so that none is seen beside its letter. */
export class ForeignCarets {
  readonly CollaborativeTargets: CDrawingCollaborativeTarget[] = [];
  readonly CollaborativeTargetsUpdateTasks: Task[] = [];

  constructor(
    private readonly element: HTMLElement,
    private readonly view: CaretView,
    private readonly findPerson: FindPerson,
    /** Tells where carets are now, if they have moved. */
    private readonly follow: () => void = () => undefined,
  ) {
    nameMarks(element, () => [...this.CollaborativeTargets, ...this.frames.values()].map(({ mark }) => mark));
  }

  Collaborative_UpdateTarget(
    id: string,
    shortId: string,
    x: number,
    y: number,
    size: number,
    page: number,
    transform?: CMatrix | null,
    isFromPaint = false,
  ): void {
    if (!isFromPaint) {
      this.CollaborativeTargetsUpdateTasks.push([id, shortId, x, y, size, page, transform]);
      return;
    }
    let target = this.CollaborativeTargets.find(({ Id }) => Id === id);
    if (!target) {
      target = new CDrawingCollaborativeTarget(id, shortId, this.element, this.findPerson);
      this.CollaborativeTargets.push(target);
    }
    target.CheckPosition(x, y, size, page, transform);
    target.Update(this.view);
  }

  // What others have selected of drawings has a frame, and what they hold

  private readonly frames = new Map<string, { box: PageBox; readonly mark: PersonMark }>();

  frame(id: string, box: PageBox | null, member = id): void {
    const known = this.frames.get(id);
    if (box && known) known.box = box;
    else if (box) this.frames.set(id, { box, mark: new PersonMark(this.element, () => this.findPerson(member), true) });
    else {
      known?.mark.remove();
      this.frames.delete(id);
    }
  }
  private placeFrames(): void {
    const scale = this.view.scale();
    for (const [id, { box, mark }] of this.frames) {
      const { page, x, y, w, h } = box;
      const corner = this.view.cornerOf(page);
      mark.place(
        corner && {
          left: corner.left + x * scale - frameGap,
          top: corner.top + y * scale - frameGap,
          width: w * scale + 2 * frameGap,
          height: h * scale + 2 * frameGap,
        },
      );
      if (this.moved.delete(id)) mark.showMove();
    }
  }

  private readonly moved = new Set<string>();
  /** The person has moved by himself, and not with the text: his name stands there for a moment. */
  nameSoon(id: string): void {
    this.moved.add(id);
  }

  Collaborative_TargetsUpdate(isChangePosition = false): void {
    this.follow();
    for (const task of this.CollaborativeTargetsUpdateTasks.splice(0)) this.Collaborative_UpdateTarget(...task, true);
    for (const { Id, mark } of this.CollaborativeTargets) if (this.moved.delete(Id)) mark.showMove();
    if (!isChangePosition) return;
    for (const target of this.CollaborativeTargets) target.Update(this.view);
    this.placeFrames();
  }

  Collaborative_RemoveTarget(id: string): void {
    const { CollaborativeTargets: targets, CollaborativeTargetsUpdateTasks: tasks } = this;
    for (let at = targets.length - 1; at >= 0; at--) if (targets[at]!.Id === id) targets.splice(at, 1)[0]!.Remove();
    for (let at = tasks.length - 1; at >= 0; at--) if (tasks[at]![0] === id) tasks.splice(at, 1);
  }

  /** Where somebody is, and names him there. */
  find(id: string): CaretPlace | null {
    this.Collaborative_TargetsUpdate();
    const target = this.CollaborativeTargets.find(({ Id }) => Id === id);
    const frame = this.frames.get(id);
    (target ?? frame)?.mark.showName();
    return target?.place ?? (frame ? { ...frame.box, size: frame.box.h } : null);
  }

  remove(): void {
    for (const { Id } of [...this.CollaborativeTargets]) this.Collaborative_RemoveTarget(Id);
    for (const id of [...this.frames.keys()]) this.frame(id, null);
    this.CollaborativeTargetsUpdateTasks.length = 0;
  }
}
