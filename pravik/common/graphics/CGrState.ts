import type { CGraphicsBase } from './CGraphicsBase.ts';
import { CMatrix } from './CMatrix.ts';
import type { Rect } from './types.ts';

export const gr_state_state = 0;

/** A clip with what held when it was added, so that it can be put back. */
export class CHist_Clip {
  Transform = new CMatrix();
  IsIntegerGrid = false;
  Rect: Rect = { x: 0, y: 0, w: 0, h: 0 };
}

/** A saved state: the transform, the grid and the clips of one nesting level. */
export class CGrState_State {
  Type = gr_state_state;
  Transform = new CMatrix();
  IsIntegerGrid = false;
  Clips: CHist_Clip[] = [];

  Init(transform: CMatrix, isIntegerGrid: boolean, clips: CHist_Clip[]): void {
    this.Transform = transform.CreateDublicate();
    this.IsIntegerGrid = isIntegerGrid;
    this.Clips = clips;
  }

  Apply(renderer: CGraphicsBase): void {
    for (const clip of this.Clips) {
      renderer.transform3(clip.Transform);
      renderer.SetIntegerGrid(clip.IsIntegerGrid);
      clipToRect(renderer, clip.Rect);
    }
  }
}

function clipToRect(renderer: CGraphicsBase, { x, y, w, h }: Rect): void {
  renderer.StartClipPath();
  renderer._s();
  renderer._m(x, y);
  renderer._l(x + w, y);
  renderer._l(x + w, y + h);
  renderer._l(x, y + h);
  renderer._l(x, y);
  renderer.EndClipPath();
}

/** Saves and restores the transforms and rectangular clips of a renderer whose back end can only drop all clips. */
export class CGrState {
  Parent: CGraphicsBase | null = null;
  States: CGrState_State[] = [];
  /** The clips added since the last save. */
  Clips: CHist_Clip[] = [];
  /** The clips lifted by `RemoveLastClip`. */
  lastState: CGrState_State | null = null;

  private current(renderer: CGraphicsBase): CGrState_State {
    const state = new CGrState_State();
    state.Init(renderer.m_oTransform, renderer.m_bIntegerGrid, this.Clips);
    return state;
  }

  private reapplySaved(renderer: CGraphicsBase): void {
    renderer.RemoveClip();
    for (const state of this.States) if (state.Type === gr_state_state) state.Apply(renderer);
  }

  /** Saved transforms already include the base transform, so it is set aside while they are put back. */
  private withoutBaseTransform(renderer: CGraphicsBase, action: () => void): void {
    const usesBase = renderer.grStateIsUseBaseTransform();
    if (usesBase) renderer.grStateSaveBaseTransform();
    action();
    if (usesBase) renderer.grStateRestoreBaseTransform();
  }

  SaveGrState(): void {
    if (!this.Parent) return;
    this.States.push(this.current(this.Parent));
    this.Clips = [];
  }

  RestoreGrState(): void {
    const renderer = this.Parent;
    const top = this.States.at(-1);
    if (!renderer || !top) return;
    this.withoutBaseTransform(renderer, () => {
      if (top.Type !== gr_state_state) return;
      if (this.Clips.length > 0) this.reapplySaved(renderer);
      this.Clips = top.Clips;
      this.States.pop();
      renderer.transform3(top.Transform);
      renderer.SetIntegerGrid(top.IsIntegerGrid);
    });
  }

  AddClipRect(rect: Rect): void {
    const renderer = this.Parent;
    if (!renderer) return;
    const clip = new CHist_Clip();
    clip.Transform.CopyFrom(renderer.m_oTransform);
    clip.IsIntegerGrid = renderer.m_bIntegerGrid;
    clip.Rect = { ...rect };
    this.Clips.push(clip);
    clipToRect(renderer, clip.Rect);
  }

  /** Lifts all clips added since the last save. */
  RemoveLastClip(): void {
    const renderer = this.Parent;
    if (!renderer || this.Clips.length === 0) return;
    this.withoutBaseTransform(renderer, () => {
      const state = this.current(renderer);
      this.lastState = state;
      this.reapplySaved(renderer);
      this.Clips = [];
      renderer.transform3(state.Transform);
      renderer.SetIntegerGrid(state.IsIntegerGrid);
    });
  }

  RestoreLastClip(): void {
    const renderer = this.Parent;
    const state = this.lastState;
    if (!renderer || !state) return;
    this.withoutBaseTransform(renderer, () => {
      state.Apply(renderer);
      this.Clips = state.Clips;
      renderer.transform3(state.Transform);
      renderer.SetIntegerGrid(state.IsIntegerGrid);
      this.lastState = null;
    });
  }
}
