import { editorApi } from './editor-frame.ts';
import { emit } from './host.ts';
import { tellSession } from './session/index.ts';
import { open, state, USER_ID } from './state.ts';
import { keepUnsavedWork } from './unsavedWork.ts';

interface ServerMessage {
  type?: unknown;
  block?: unknown;
  endSaveChanges?: unknown;
}

const blockId = (block: unknown): string =>
  String(typeof block === 'object' && block !== null && 'guid' in block ? block.guid : block);

/** Tells the host when the document begins to differ from the file that somebody has, and when it ends to. */
export function tellModified(modified: boolean): void {
  if (state.modified === modified) return;
  state.modified = modified;
  emit('modified', { modified });
}

/**
 * The editor expects a server that grants locks and keeps changes. Nobody else edits the document here, so that every
 * lock is granted and every change is welcome. Each handler counts the changes saved through it.
 */
export function editServer(): (message: unknown) => void {
  let saved = 0;

  const answerTo = ({ type, block, endSaveChanges }: ServerMessage): object | undefined => {
    const time = Date.now();
    switch (type) {
      case 'isSaveLock':
        return { type: 'saveLock', saveLock: false };
      case 'getLock': {
        const blocks: unknown[] = Array.isArray(block) ? block : [];
        const locks = blocks.map((item) => [blockId(item), { time, user: USER_ID, block: item }] as const);
        return { type: 'getLock', locks: Object.fromEntries(locks) };
      }
      case 'saveChanges':
        tellModified(editorApi()?.isDocumentModified?.() ?? true);
        keepUnsavedWork();
        if (endSaveChanges === false) return { type: 'savePartChanges', changesIndex: saved };
        saved++;
        return { type: 'unSaveLock', index: saved, time, syncChangesIndex: saved };
      case 'unLockDocument':
        return { type: 'unSaveLock', index: -1, time: -1, syncChangesIndex: -1 };
      default:
        return undefined;
    }
  };

  return (message) => {
    if (typeof message !== 'object' || message === null || tellSession(message)) return;
    const answer = answerTo(message);
    if (answer) open.editor?.editor.sendMessageToQV(answer);
  };
}
