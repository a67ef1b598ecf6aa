import type { CBaseField } from './CBaseField.ts';

/** What a field does when something happens to it. */
export interface FieldAction {
  /** One of `ACTIONS_TYPES`. */
  readonly S: string;
  readonly JS: string;
}

export interface QueuedAction extends FieldAction {
  readonly field: CBaseField;
  readonly trigger: number;
}

/** The actions that are to run, in their order. One may bring others. */
export class ActionsQueue {
  actions: QueuedAction[] = [];
  private isRunning = false;

  AddActions(actions: readonly QueuedAction[]): void {
    this.actions.push(...actions);
  }

  Start(): void {
    if (this.isRunning) return;
    this.isRunning = true;
    try {
      // Fields that are worked out of each other would go on for ever.
      for (let count = 0; this.actions.length && count < mostActions; count++) {
        const action = this.actions.shift()!;
        action.field.runAction(action);
      }
    } finally {
      this.actions = [];
      this.isRunning = false;
    }
  }
}

const mostActions = 10_000;
