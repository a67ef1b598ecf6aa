import { setEditor } from '#pravik/common/base/globals.ts';
import { kwe_CHandlersList } from '#pravik/common/base/kwe_CHandlersList.ts';
import { MacroRecorder, type StepWriter } from '#pravik/common/macros/MacroRecorder.ts';
import type { CDocument } from '#pravik/word/document/CDocument.ts';

interface Recording {
  readonly recorder: MacroRecorder;
  /** What is left to do when a script has ended. */
  readonly ends: (() => void)[];
  getScript(): string;
}

/** An editor of a document in which macros are recorded and run. */
export function useRecorder(document: CDocument, writer: () => StepWriter): Recording {
  const events = new kwe_CHandlersList();
  let script = '';
  events.add('kwe_onMacroRecorded', (recorded: string) => {
    script = recorded;
  });
  const ends: (() => void)[] = [];
  const editor = {
    isDocumentLoadComplete: true,
    logicDocument: document,
    loadStepWriter: async () => writer(),
    kwe_registerCallback: (name: string, handler: () => void) => events.add(name, handler),
    sendEvent: (name: string, ...args: unknown[]) => events.trigger(name, ...args),
    addBuilderEndAction: (end: () => void) => ends.push(end),
    // The recorder is declared further down and needs this object to be built, so it is looked up
    // when called.
    getMacroRecorder: () => recorder,
  };
  const recorder = new MacroRecorder(editor);
  setEditor(editor as never);
  // The script is read at the time of the call; it is empty until a recording has ended.
  return { recorder, ends, getScript: () => script };
}
