import type { CMouseEventHandler } from '../../view/pointer/mouse.ts';
import type { DrawingHit } from '../hits/DrawingHit.ts';
import type { CAutoshapeTrack } from './CAutoshapeTrack.ts';

/**
 * Something that lies over the drawings while it is needed: the points of an outline, the edges of a crop, connection
 * sites, guides. The controller's `addMarks` puts it there.
 */
export interface DrawingMarks {
  draw(painter: CAutoshapeTrack, page: number): void;
  /** What a press at a point takes, before the drawings are asked. */
  hit?(x: number, y: number, page: number): Omit<DrawingHit, 'marks'> | null;
  /** Begins what a press does: usually, another state of the controller. */
  press?(hit: DrawingHit, event: CMouseEventHandler, x: number, y: number, page: number): void;
  /** Hears what of it lies under the pointer, or that nothing does. */
  hover?(hit: DrawingHit | null, event: CMouseEventHandler): void;
  /** A press beside it, another command or Escape ends it. */
  end?(): void;
}
