import { loadPatiently } from '#pravik/common/base/connection.ts';
import { keepSwipes } from '#pravik/common/view/touch/keepSwipes.ts';
import { readFile } from './bytes.ts';
import { kvt } from './converter.ts';
import {
  cancelledText,
  cancelOpening,
  disposeDoc,
  fetchEditorFiles,
  givenFile,
  openFile,
  prepareEditors,
  requestClose,
  startFirstEditor,
} from './documents.ts';
import { converterNotLoadedText, errorText } from './errors.ts';
import { installHooks } from './hooks.ts';
import { emit, listen } from './host.ts';
import { renewFilesWhenSeen } from './lostFiles.ts';
import { methods } from './methods.ts';
import { hideNotice, onCancel, showEarly, showFailure, showNoConnection, showStart, startPicker } from './notice.ts';
import { spokenLanguage } from './ownWords.ts';
import { saveWhenHidden } from './saving.ts';
import { embedded, log, open, state, VERSION } from './state.ts';
import { followKeyboard } from './visibleHeight.ts';
import './viewer.css';

document.documentElement.lang = spokenLanguage();
installHooks();
listen(methods);
saveWhenHidden();
renewFilesWhenSeen();
followKeyboard();
keepSwipes(document);
disposeDoc();
onCancel(cancelOpening);
startPicker(async (file) => {
  try {
    if (!(await requestClose())) return;
    // The file itself may be changed or removed while its document is open.
    await openFile({ name: file.name, ...givenFile(await readFile(file)) });
  } catch (error) {
    // The page shows what went wrong with the opening itself; a file can also vanish before it is read.
    const isWanted = ['superseded', cancelledText].includes(errorText(error));
    if (state.phase !== 'failed' && !isWanted) showFailure(file.name, errorText(error));
  }
});

/** What is said of a document, and the document itself, count more than the start of the page. */
const hasDocument = (): boolean => open.readyWaiter !== null || open.doc !== null;

async function startConverter(): Promise<void> {
  if (!hasDocument()) (embedded ? showEarly : showStart)();
  await kvt.ready;
}

const converterStarted = loadPatiently(
  startConverter,
  () => true,
  () => hasDocument() || showNoConnection(),
  new AbortController().signal,
);
// An editor starts while the converter does. Where there is no room for one, only the files come that all begin with.
if (!startFirstEditor()) fetchEditorFiles();

const source = document.querySelector<HTMLMetaElement>('meta[name="tembrel:source"]')?.content ?? '';
try {
  await converterStarted;
  if (embedded && !hasDocument()) hideNotice();
} catch (error) {
  state.error = errorText(error);
  log(`no converter: ${state.error}`);
  if (!hasDocument()) showFailure('', converterNotLoadedText);
}
// Whoever opens a document has the converter loaded once more where it did not come.
emit('ready', { version: VERSION, kvt: state.kvt, source, crossOriginIsolated: window.crossOriginIsolated === true });
prepareEditors();
