import { ParagraphDrawState } from './drawing/ParagraphDrawState.ts';
import { CParagraphRecalculateStateInfo } from './layout/CParagraphRecalculateStateInfo.ts';
import { CParagraphRecalculateStateWrap } from './layout/CParagraphRecalculateStateWrap.ts';

type State = ParagraphDrawState | CParagraphRecalculateStateInfo | CParagraphRecalculateStateWrap;

/**
 * Working states of paragraphs, to be used again: a document lays out and draws thousands of paragraphs, and the text of a
 * picture inside one needs a state of its own.
 */
class StatePool {
  private readonly free = new Map<new () => State, State[]>();

  private take<T extends State>(Class: new () => T): T {
    return (this.free.get(Class)?.pop() as T | undefined) ?? new Class();
  }

  getDrawState(): ParagraphDrawState {
    return this.take(ParagraphDrawState);
  }

  getEndInfoState(): CParagraphRecalculateStateInfo {
    return this.take(CParagraphRecalculateStateInfo);
  }

  getWrapState(): CParagraphRecalculateStateWrap {
    return this.take(CParagraphRecalculateStateWrap);
  }

  release(state: State): void {
    const Class = state.constructor as new () => State;
    const list = this.free.get(Class) ?? [];
    list.push(state);
    this.free.set(Class, list);
  }
}

export const ParagraphStatePool = new StatePool();
