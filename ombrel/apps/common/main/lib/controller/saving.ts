// How work is kept, as people see it in every editor: the button says how the saving goes, and nobody loses what nobody
// has without having been asked.
import type { EditorApiBase } from '#pravik/common/api/EditorApiBase.ts';
import { c_oKweAsyncAction } from '#pravik/common/base/codes/editorNotices.ts';
import { warning } from '../component/messageBoxes.ts';
import { quietNotice } from '../component/quietNotice.ts';
import { Gateway } from '../core/Gateway.ts';
import { NotificationCenter } from '../core/NotificationCenter.ts';
import { texts } from '../util/Locale.ts';
import { ScreenReaderSpeech } from '../util/ScreenReaderSpeech.ts';
import type { Header } from '../view/Header.ts';
import { isScreenReaderUsed } from './screenReader.ts';

const t = texts('Common.Controllers.Saving', {
  textSaving: 'Saving…',
  textSaved: 'Saved',
  textOtherFormat: 'The document is saved as “{0}”. The file that was opened stays as it is.',
  textNotSaved: 'The document could not be saved',
  textCopy: 'Download a copy',
  textClose: 'Close',
  textQuestion: 'Do you want to save the changes?',
  textQuestionHint: 'They are lost otherwise.',
  textSave: 'Save',
  textDrop: "Don't save",
  textStay: 'Stay',
  textNotShared: 'The others don’t have your last changes yet',
  textNotSharedHint: 'They are lost if you close the document now. They go out as soon as there is a connection.',
  textLeave: 'Close anyway',
});

export type SavingApi = Pick<
  EditorApiBase,
  | 'kwe_registerCallback'
  | 'isDocumentModified'
  | 'kwe_stopSaving'
  | 'kwe_continueSaving'
  | 'kwe_undoAllChanges'
  | 'kwe_finishComments'
  | 'kwe_handOver'
  | 'kwe_isShared'
  | 'kwe_hasSharedAll'
>;

/** How long "Saved" stands on the button. */
const savedMs = 2500;
/** How long it is told that the file has another format: people may look for their changes in the former one. */
const formatMs = 15_000;
/** How long saving rests when the browser may ask about the page. */
const resumeMs = 500;

/** Tells the person how each saving goes. */
export function showSaving(api: SavingApi, header: Header): void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let isFormatTold = false;
  const show = (text: string): void => {
    clearTimeout(timer);
    header.btnSave?.setCaption(text);
  };
  const complete = (): void => NotificationCenter.trigger('edit:complete');
  api.kwe_registerCallback('kwe_onStartAction', (_type: number, id: number) => {
    if (id === c_oKweAsyncAction.Save) show(t.textSaving);
  });
  api.kwe_registerCallback('kwe_onSaved', ({ name, isOtherFormat }: { name?: string; isOtherFormat?: boolean }) => {
    show(t.textSaved);
    if (isScreenReaderUsed()) ScreenReaderSpeech.speech(t.textSaved);
    timer = setTimeout(() => show(''), savedMs);
    if (!name || !isOtherFormat || isFormatTold) return;
    isFormatTold = true;
    // Whoever goes on typing meanwhile must not lose a word to it.
    quietNotice(
      t.textOtherFormat.replace('{0}', () => name),
      document.body,
      formatMs,
    );
  });
  api.kwe_registerCallback('kwe_onSaveFailed', (reason: string) => {
    show('');
    if (!reason) return;
    warning({
      title: t.textNotSaved,
      msg: reason,
      buttons: [
        { value: 'copy', caption: t.textCopy, primary: true },
        { value: 'close', caption: t.textClose },
      ],
      callback: (answer) => {
        if (answer === 'copy') void api.kwe_handOver(true);
        complete();
      },
    });
  });
}

/** Whether work would go with the page. What others have in a session is not lost. */
const hasUnkept = (api: SavingApi): boolean => api.isDocumentModified() && !api.kwe_hasSharedAll();

let isAsked = false;

/** Lets the document go, or asks the person first about changes that nobody has. The host hears the answer. */
export function requestClose(api: SavingApi | null): void {
  if (isAsked) return;
  api?.kwe_finishComments();
  if (!api || !hasUnkept(api)) {
    Gateway.requestClose();
    return;
  }
  isAsked = true;
  api.kwe_stopSaving();
  const stay = (): void => {
    api.kwe_continueSaving();
    Gateway.refuseClose();
    NotificationCenter.trigger('edit:complete');
  };
  const answers: Record<string, () => void> = {
    save: async () => {
      if (await api.kwe_handOver()) Gateway.requestClose();
      else stay();
    },
    // Saving goes on resting: nobody is to get the document without its changes.
    drop: () => {
      api.kwe_undoAllChanges();
      Gateway.requestClose();
    },
    // Others keep the document: there is nothing to take back.
    leave: () => Gateway.requestClose(),
    copy: () => {
      void api.kwe_handOver(true);
      stay();
    },
  };
  const isShared = api.kwe_isShared();
  warning({
    title: isShared ? t.textNotShared : t.textQuestion,
    msg: isShared ? t.textNotSharedHint : t.textQuestionHint,
    buttons: isShared
      ? [
          { value: 'copy', caption: t.textCopy, primary: true },
          { value: 'leave', caption: t.textLeave },
          { value: 'stay', caption: t.textStay },
        ]
      : [
          { value: 'save', caption: t.textSave, primary: true },
          { value: 'drop', caption: t.textDrop },
          { value: 'stay', caption: t.textStay },
        ],
    callback: (answer) => {
      isAsked = false;
      (answers[answer] ?? stay)();
    },
  });
}

/** Whether the browser must ask before the page goes. Saving rests meanwhile; who stays has it go on: `onStay`. */
export function isLeavingRefused(api: SavingApi | null, onStay?: () => void): boolean {
  if (!api || !hasUnkept(api)) return false;
  api.kwe_stopSaving();
  setTimeout(() => {
    api.kwe_continueSaving();
    onStay?.();
  }, resumeMs);
  return true;
}
