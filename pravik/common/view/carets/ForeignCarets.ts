import type { CMatrix } from '../../graphics/CMatrix.ts';
import { type CaretPlace, type CaretView, CDrawingCollaborativeTarget } from './CDrawingCollaborativeTarget.ts';
import { type FindPerson, nameMarks } from './PersonMark.ts';

type Task = [
  id: string,
  shortId: string,
  x: number,
  y: number,
  size: number,
  page: number,
  transform: CMatrix | null | undefined,
];

/** The carets of all others in a text. They move when the view paints, so that none is seen beside its letter. */
export class ForeignCarets {
  readonly CollaborativeTargets: CDrawingCollaborativeTarget[] = [];
  readonly CollaborativeTargetsUpdateTasks: Task[] = [];

  constructor(
    private readonly element: HTMLElement,
    private readonly view: CaretView,
    private readonly findPerson: FindPerson,
  ) {
    nameMarks(element, () => this.CollaborativeTargets.map(({ mark }) => mark));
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

  Collaborative_TargetsUpdate(isChangePosition = false): void {
    for (const task of this.CollaborativeTargetsUpdateTasks.splice(0)) this.Collaborative_UpdateTarget(...task, true);
    if (isChangePosition) for (const target of this.CollaborativeTargets) target.Update(this.view);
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
    target?.mark.showName();
    return target?.place ?? null;
  }

  remove(): void {
    for (const { Id } of [...this.CollaborativeTargets]) this.Collaborative_RemoveTarget(Id);
    this.CollaborativeTargetsUpdateTasks.length = 0;
  }
}
