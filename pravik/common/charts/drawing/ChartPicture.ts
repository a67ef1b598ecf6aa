import type { CUniFill } from '../../format/fills/CUniFill.ts';
import type { CLn } from '../../format/lines/CLn.ts';
import type { CGraphicsBase } from '../../graphics/CGraphicsBase.ts';
import type { CMatrix } from '../../graphics/CMatrix.ts';
import { CPathMemory } from '../../shapes/geometry/Path2.ts';
import { CShapeDrawer } from '../../shapes/painter/CShapeDrawer.ts';
import { ChartPath } from './ChartPath.ts';
import type { ChartText } from './ChartText.ts';

/** With what something is painted. */
export interface Look {
  readonly pen?: CLn | null;
  readonly brush?: CUniFill | null;
}

export interface Box {
  readonly x: number;
  readonly y: number;
  readonly w: number;
  readonly h: number;
}

type Painting = (graphics: CGraphicsBase, transform: CMatrix) => void;

/** All that a chart shows, in the order in which it is painted. Layout fills it, and every drawing replays it. */
export class ChartPicture {
  private readonly memory = new CPathMemory();
  private readonly paintings: Painting[] = [];

  /** Adds a path. Lines that are upright or level can be put on the pixels of the screen, so that they stay sharp. */
  path({ pen, brush }: Look, trace: (path: ChartPath) => void, isSharp = false): void {
    if (!pen?.isVisible() && !brush?.isVisible()) return;
    const path = this.memory.AllocPath();
    path.stroke = Boolean(pen);
    trace(new ChartPath(path));
    if (path.isEmpty()) return;
    this.paintings.push((graphics, transform) => {
      graphics.SetIntegerGrid(false);
      graphics.transform3(transform);
      const painter = new CShapeDrawer();
      painter.bDrawSmartAttack = isSharp;
      painter.fromShape2({ brush: brush ?? null, pen: pen ?? null, TransformMatrix: transform }, graphics, path);
      painter.draw(path);
    });
  }

  line(pen: CLn | null | undefined, x0: number, y0: number, x1: number, y1: number): void {
    this.path(
      { pen: pen ?? null },
      (path) => {
        path.move(x0, y0);
        path.line(x1, y1);
      },
      x0 === x1 || y0 === y1,
    );
  }

  text(text: ChartText): void {
    this.paintings.push((graphics, transform) => text.draw(graphics, transform));
  }

  /** What `add` adds is seen within a box alone. */
  within({ x, y, w, h }: Box, add: () => void): void {
    this.paintings.push((graphics, transform) => {
      graphics.SaveGrState();
      graphics.transform3(transform);
      graphics.AddClipRect(x, y, w, h);
    });
    add();
    this.paintings.push((graphics) => graphics.RestoreGrState());
  }

  draw(graphics: CGraphicsBase, transform: CMatrix): void {
    for (const paint of this.paintings) paint(graphics, transform);
  }
}
