// The settings that every editor has.
import { loadPart } from '../../../lib/component/loadPart.ts';
import { type SettingGroup, settingGroups } from '../../../lib/controller/frameParts.ts';
import { isScreenReaderUsed, setScreenReaderUsed } from '../../../lib/controller/screenReader.ts';
import { Themes } from '../../../lib/controller/Themes.ts';
import { element, html } from '../../../lib/core/markup.ts';
import { NotificationCenter } from '../../../lib/core/NotificationCenter.ts';
import { texts } from '../../../lib/util/Locale.ts';
import { Metric } from '../../../lib/util/Metric.ts';
import { addOptions, addSwitch } from './fields.ts';
import { chooseMetricUnit } from './unit.ts';

const t = texts('DE.Views.Settings', {
  strName: 'Your name',
  txtChangeName: 'Change the name on your changes and comments',
  strTheme: 'Interface theme',
  strUnit: 'Unit of measurement',
  txtCm: 'Centimeter',
  txtPt: 'Point',
  txtInch: 'Inch',
  strRegion: 'Numbers and dates',
  strScreenReader: 'Screen reader',
  txtScreenReader: 'Say what I come to and what I do',
  strShortcuts: 'Keyboard shortcuts',
});

const { cm, pt, inch } = Metric.c_MetricUnits;

/**
 * Each caption is a function, so its text is looked up when the caption is asked for and not while
 * this module loads. The orders jump from 40 to 80, which leaves numbers free for groups between
 * the region and the screen reader.
 */
const groups: readonly SettingGroup[] = [
  {
    id: 'person',
    order: 10,
    caption: () => t.strName,
    fill(place) {
      const button = element(html`<button type="button" class="link">${t.txtChangeName}</button>`);
      // This only asks for a rename by an event. Nothing has been applied yet, so onApplied is not
      // called.
      button.addEventListener('click', () => NotificationCenter.trigger('rename:user'));
      place.append(button);
    },
  },
  {
    id: 'themes',
    order: 20,
    caption: () => t.strTheme,
    // Every theme becomes an [id, text] pair, and the pair whose id equals currentThemeId() starts
    // out chosen.
    fill: (place, _api, onApplied) =>
      addOptions(
        place,
        'themes',
        [...Themes.map()].map(([id, { text }]) => [id, text] as const),
        Themes.currentThemeId(),
        (id) => {
          Themes.setTheme(id);
          onApplied();
        },
      ),
  },
  {
    id: 'units',
    order: 30,
    caption: () => t.strUnit,
    fill(place, _api, onApplied) {
      // The const assertions keep each entry a pair of unit and label. Without them the entries
      // would widen to arrays of either type, which addOptions does not accept.
      const units = [[cm, t.txtCm] as const, [pt, t.txtPt] as const, [inch, t.txtInch] as const];
      addOptions(place, 'units', units, Metric.getCurrentMetric(), (unit) => {
        // Goes through chooseMetricUnit and not straight to Metric, since that also stores the
        // unit and tells listeners about it.
        chooseMetricUnit(unit);
        onApplied();
      });
    },
  },
  {
    id: 'region',
    order: 40,
    caption: () => t.strRegion,
    // Its table of cultures is long.
    fill: (...place) =>
      void loadPart(() => import('../../../../../documenteditor/main/app/view/settings/regionSetting.ts')).then(
        (part) => part?.fillRegion(...place),
      ),
  },
  {
    id: 'reader',
    order: 80,
    caption: () => t.strScreenReader,
    // The state is read when the group is filled, so the box shows what holds at that moment.
    fill: (place, _api, onApplied) =>
      addSwitch(place, t.txtScreenReader, isScreenReaderUsed(), (isUsed) => {
        setScreenReaderUsed(isUsed);
        onApplied();
      }),
  },
  {
    id: 'shortcuts',
    order: 90,
    caption: () => t.strShortcuts,
    // Returns before the list is there: its code is loaded first, and if loadPart yields nothing,
    // the group gets no content.
    fill: (...place) =>
      void loadPart(() => import('../../../../../documenteditor/main/app/view/settings/shortcutList.ts')).then((part) =>
        part?.fillShortcuts(...place),
      ),
  },
];

// Registration happens as a side effect of importing this module.
settingGroups.add(...groups);
