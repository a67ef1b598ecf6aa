import { keepSwipes } from '#pravik/common/view/touch/keepSwipes.ts';
import { readFile } from './bytes.ts';
import { connectionBack } from './connection.ts';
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
import { errorText } from './errors.ts';
import { installHooks } from './hooks.ts';
import { emit, listen } from './host.ts';
import { renewFilesWhenSeen } from './lostFiles.ts';
import { methods } from './methods.ts';
import { hideNotice, onCancel, showEarly, showFailure, showNoConnection, showStart, startPicker } from './notice.ts';
import { spokenLanguage } from './ownWords.ts';
import { saveWhenHidden } from './saving.ts';
import { embedded, log, state, VERSION } from './state.ts';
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

/** What got lost with the connection comes when that is back. */
async function startConverter(): Promise<void> {
  if (embedded) showEarly();
  else showStart();
  try {
    await kvt.ready;
  } catch (error) {
    if (!(await connectionBack(showNoConnection, new AbortController().signal))) throw error;
    await startConverter();
  }
}

const converterStarted = startConverter();
// An editor starts while the converter does. Where there is no room for one, only the files come that all begin with.
if (!startFirstEditor()) fetchEditorFiles();

const source = document.querySelector<HTMLMetaElement>('meta[name="tembrel:source"]')?.content ?? '';
try {
  await converterStarted;
  if (embedded) hideNotice();
  emit('ready', { version: VERSION, kvt: state.kvt, source, crossOriginIsolated: window.crossOriginIsolated === true });
  prepareEditors();
} catch (error) {
  state.error = errorText(error);
  log(`no converter: ${state.error}`);
  showFailure('', 'The converter could not be loaded. Please reload the page.');
}
