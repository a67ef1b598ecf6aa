import { methodsOf } from '../../base/methods.ts';
import type { CBaseObject } from '../base/CBaseObject.ts';

/** What a drawing hears when its shape properties change: it marks what it must compute again. */
export interface UpdateListener {
  handleUpdatePosition?(): void;
  handleUpdateExtents?(): void;
  handleUpdateChildOffset?(): void;
  handleUpdateChildExtents?(): void;
  handleUpdateFlip?(): void;
  handleUpdateRot?(): void;
  handleUpdateGeometry?(): void;
  handleUpdateFill?(): void;
  handleUpdateLn?(): void;
}

const owner = ({ parent }: CBaseObject): UpdateListener | null => parent;

/** The notices on their way from a frame through its shape properties to the drawing. */
export const updateNotices = methodsOf<CBaseObject>()({
  handleUpdatePosition(): void {
    owner(this)?.handleUpdatePosition?.();
  },

  handleUpdateExtents(): void {
    owner(this)?.handleUpdateExtents?.();
  },

  handleUpdateChildOffset(): void {
    owner(this)?.handleUpdateChildOffset?.();
  },

  handleUpdateChildExtents(): void {
    owner(this)?.handleUpdateChildExtents?.();
  },

  handleUpdateFlip(): void {
    owner(this)?.handleUpdateFlip?.();
  },

  handleUpdateRot(): void {
    owner(this)?.handleUpdateRot?.();
  },

  handleUpdateGeometry(): void {
    owner(this)?.handleUpdateGeometry?.();
  },

  handleUpdateFill(): void {
    owner(this)?.handleUpdateFill?.();
  },

  handleUpdateLn(): void {
    owner(this)?.handleUpdateLn?.();
  },
});
