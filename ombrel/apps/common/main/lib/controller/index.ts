// Loading this module fills the namespaces of what every editor's interface is built from.
import '../util/index.ts';
import '../util/Analytics.ts';
import '../util/chartData.ts';
import '../util/ExternalUsers.ts';
import '../util/FeaturesManager.ts';
import '../util/IrregularStack.ts';
import '../util/ScreenReaderSpeech.ts';
import './Desktop.ts';
import './documentLocked.ts';
import './HintManager.ts';
import './injectButtons.ts';
import './LaunchController.ts';
import './LayoutManager.ts';
import './Shortcuts.ts';
import './Themes.ts';
import '../view/Header.ts';
