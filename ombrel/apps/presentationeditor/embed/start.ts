// The embedded viewer of presentations.
import { EmbeddedViewer } from '../../common/embed/lib/EmbeddedViewer.ts';
import { loadEngine } from '../main/app/engine.ts';

window.applicationStarted();
void new EmbeddedViewer({ keysFilter: 'pe-', loadEngine, hasLoadMask: true }).start();
