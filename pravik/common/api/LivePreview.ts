import { History } from '../base/globals.ts';
import type { CChangesBase } from '../history/changes/CChangesBase.ts';

interface PreviewHost {
  kwe_registerCallback(name: string, handler: () => void): void;
  /** Lays out and paints what the given changes concern. */
  layOutChanges(changes: readonly CChangesBase[]): void;
}

/** What ends a preview whose end nobody tells: the pointer or the window is gone. */
const losses = ['pointercancel', 'blur'] as const;

/**
 * While somebody drags a slider, each value takes the place of the one before it. What is left in the end is one step to
 * undo, or none. Every other command ends the preview first.
 */
export class LivePreview {
  private isOpen = false;
  private hasValue = false;
  private isOwn = false;

  constructor(private readonly host: PreviewHost) {
    for (const name of ['kwe_onUserActionStart', 'kwe_onBeforeUndoRedo', 'kwe_onCloseFile'])
      host.kwe_registerCallback(name, () => {
        if (!this.isOwn) this.end();
      });
  }

  private readonly onLoss = (): void => this.end();

  start(): void {
    this.end();
    this.isOpen = true;
    History.startGroupPoints?.();
    for (const name of losses) window.addEventListener(name, this.onLoss);
  }

  end(): void {
    if (!this.isOpen) return;
    this.isOpen = false;
    for (const name of losses) window.removeEventListener(name, this.onLoss);
    if (this.hasValue) History.endGroupPoints?.();
    else History.cancelGroupPoints?.();
    this.hasValue = false;
  }

  /** Applies a value: that of the open preview, if there is one. */
  apply<Result>(change: () => Result): Result {
    if (!this.isOpen || this.isOwn) return change();
    this.isOwn = true;
    try {
      const taken = History.cancelGroupPoints?.() ?? [];
      const before = History.Index;
      History.startGroupPoints?.();
      const result = change();
      this.hasValue = History.Index !== before;
      // A value that changes nothing lays nothing out.
      if (!this.hasValue && taken.length) this.host.layOutChanges(taken);
      return result;
    } finally {
      this.isOwn = false;
    }
  }
}
