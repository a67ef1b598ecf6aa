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
import { DocumentHolder } from './app/controller/DocumentHolder.ts';
import { Insertion } from './app/controller/Insertion.ts';
import { LeftMenu } from './app/controller/LeftMenu.ts';
import { Main } from './app/controller/Main.ts';
import { PageLayout } from './app/controller/PageLayout.ts';
import { RightMenu } from './app/controller/RightMenu.ts';
import { Search } from './app/controller/Search.ts';
import { Statusbar } from './app/controller/Statusbar.ts';
import { Toolbar } from './app/controller/Toolbar.ts';
import { Viewport } from './app/controller/Viewport.ts';
import { loadEngine } from './app/engine.ts';
import { setup } from './app/setup.ts';
import { shortcuts } from './app/shortcuts.ts';

window.applicationStarted();
// It comes while the interface is built.
void loadEngine();
Gateway.init(window);
localStorage.setId('text');
localStorage.setKeysFilter('de-');
startScaling();
ExternalUsers.init();
Themes.applySkin();
Themes.followSystem();
const localeFolders = ['../../common/main/locale/', ...setup.localeFolders].map(
  (folder) => new URL(folder, location.href),
);
await Locale.load(new URLSearchParams(location.search).get('lang') ?? '', localeFolders);
Locale.markPage(document);

const application = new Application('DE');
Object.assign(application.Controllers, {
  Main,
  Viewport,
  Toolbar,
  Search,
  LeftMenu,
  Statusbar,
  DocumentHolder,
  PageLayout,
  Insertion,
  RightMenu,
  ...setup.controllers,
});
application.shortcuts = shortcuts;
application.postLaunchScripts = [
  () => import('../../common/main/lib/controller/ScreenReaderFocusManager.ts'),
  () => import('../../common/main/lib/util/LanguageInfo.ts'),
  () => import('../../common/main/lib/view/ShortcutsEditDialog.ts'),
];
// Each finds the parts of those before it.
application.start([
  'Common.Controllers.Shortcuts',
  'Toolbar',
  'Search',
  'LeftMenu',
  'Statusbar',
  'RightMenu',
  ...Object.keys(setup.controllers),
  'Viewport',
  'DocumentHolder',
  'PageLayout',
  'Insertion',
  'Main',
]);
