// The spreadsheet editor's application.

import { startScaling } from '../../common/main/lib/controller/Scaling.ts';
import { Themes } from '../../common/main/lib/controller/Themes.ts';
import { Application } from '../../common/main/lib/core/Application.ts';
import { Gateway } from '../../common/main/lib/core/Gateway.ts';
import { localStorage } from '../../common/main/lib/core/localStorage.ts';
import { Locale } from '../../common/main/lib/util/Locale.ts';
import '../../common/main/lib/component/index.ts';
import '../../common/main/lib/controller/index.ts';
import { loadEngine } from './app/engine.ts';
import { Main } from './app/Main.ts';

window.applicationStarted();
// It comes while the interface is built.
void loadEngine();
Gateway.init(window);
localStorage.setId('table');
localStorage.setKeysFilter('sse-');
startScaling();
Themes.applySkin();
Themes.followSystem();
// Much of the toolbar is that of the document editor.
const folders = ['../../common/main/locale/', '../../documenteditor/main/locale/', './locale/'];
const localeFolders = folders.map((folder) => new URL(folder, location.href));
await Locale.load(new URLSearchParams(location.search).get('lang') ?? '', localeFolders);
Locale.markPage(document);

const application = new Application('SSE');
Object.assign(application.Controllers, { Main });
application.start(['Main']);
