// The document editor's application.

import { startScaling } from '../../common/main/lib/controller/Scaling.ts';
import { Themes } from '../../common/main/lib/controller/Themes.ts';
import { Application } from '../../common/main/lib/core/Application.ts';
import { Gateway } from '../../common/main/lib/core/Gateway.ts';
import { localStorage } from '../../common/main/lib/core/localStorage.ts';
import { ExternalUsers } from '../../common/main/lib/util/ExternalUsers.ts';
import { Locale } from '../../common/main/lib/util/Locale.ts';
import '../../common/main/lib/component/index.ts';
import '../../common/main/lib/controller/index.ts';
import { Main } from './app/controller/Main.ts';
import { Viewport } from './app/controller/Viewport.ts';
import { shortcuts } from './app/shortcuts.ts';

window.applicationStarted();
Gateway.init(window);
localStorage.setId('text');
localStorage.setKeysFilter('de-');
startScaling();
ExternalUsers.init();
Themes.applySkin();
Themes.followSystem();
const localeFolders = ['../../common/main/locale/', './locale/'].map((folder) => new URL(folder, location.href));
await Locale.load(new URLSearchParams(location.search).get('lang') ?? '', localeFolders);
Locale.markPage(document);

const application = new Application('DE');
Object.assign(application.Controllers, { Main, Viewport });
application.shortcuts = shortcuts;
application.postLaunchScripts = [
  () => import('../../common/main/lib/controller/ScreenReaderFocusManager.ts'),
  () => import('../../common/main/lib/util/LanguageInfo.ts'),
  () => import('../../common/main/lib/view/ShortcutsEditDialog.ts'),
];
application.start(['Viewport', 'Common.Controllers.Shortcuts', 'Main']);
