// The embedded viewer of text documents.
import { documentShortcuts } from '#pravik/common/shortcuts/documentShortcuts.ts';
import { EmbeddedViewer } from '../../common/embed/lib/EmbeddedViewer.ts';
import { whenFormKnown } from '../../common/main/lib/boot/entry.ts';
import { storageKeys } from '../../common/main/lib/controller/StoredShortcuts.ts';
import { loadEngine } from '../main/app/engine.ts';

window.applicationStarted();
// The viewer is built inside the callback, so nothing of it exists until whenFormKnown has called
// back for the query string; applicationStarted has already run by then.
whenFormKnown(location.search, () => {
  void new EmbeddedViewer({
    keysFilter: 'de-',
    loadEngine,
    shortcuts: { table: documentShortcuts, key: storageKeys.DE },
  }).start();
});
