// The embedded viewer of presentations.
import { slideShortcuts } from '#pravik/common/shortcuts/slideShortcuts.ts';
import { EmbeddedViewer } from '../../common/embed/lib/EmbeddedViewer.ts';
import { storageKeys } from '../../common/main/lib/controller/StoredShortcuts.ts';
import { loadEngine } from '../main/app/engine.ts';

window.applicationStarted();
// The promise of start() is dropped, so this module finishes without waiting for the viewer,
// unlike the editors, which await startEditor.
void new EmbeddedViewer({
  keysFilter: 'pe-',
  loadEngine,
  shortcuts: { table: slideShortcuts, key: storageKeys.PE },
  hasLoadMask: true,
}).start();
