/*
 * Checks the helpers of this folder and a few of the shared base modules by small examples with
 * known results. The chosen unit, the switch of the user name parser and the settings of the
 * features live in their modules and outlast a test. Tests that depend on such a state therefore
 * set it themselves first, and the one for user names switches the parser off again. Browser
 * agents and the surroundings of icons are passed in, so those results don't hang on the machine.
 */
import { describe, expect, test } from 'vitest';
import { UserInfoParser } from '#pravik/common/base/UserInfoParser.ts';
import { CorrectMMToTwips, mmPerPoint } from '#pravik/common/base/units.ts';
import { getUserInitials } from '#pravik/common/base/userInitials.ts';
import { browserVersions, isBrowserSupported } from './browserCheck.ts';
import { FeaturesManager } from './FeaturesManager.ts';
import { IrregularStack } from './IrregularStack.ts';
import { getSuitableIcons } from './icons.ts';
import { displayNames, LanguageInfo } from './LanguageInfo.ts';
import { lockControls } from './lockControls.ts';
import { Metric } from './Metric.ts';
import { strings } from './strings.ts';

test('lengths are shown in the unit that was chosen', () => {
  const { cm, pt, inch } = Metric.c_MetricUnits;
  const shown = [cm, pt, inch].map((unit) => {
    // The unit is shared state: it must be set before the three calls that follow, which read it.
    Metric.setCurrentMetric(unit);
    return [Metric.fnRecalcFromMM(10), Metric.fnRecalcToMM(1), Metric.getCurrentMetricName()];
  });
  // Lengths are shown with three decimals at most: 10 mm are 10 / 25.4 = 0.3937 inches, shown as
  // 0.394.
  expect(shown).toEqual([
    [1, 10, 'cm'],
    [28.346, mmPerPoint, 'pt'],
    [0.394, 25.4, '"'],
  ]);
  expect(Metric.fnRecalcToMM(undefined)).toBeUndefined();
});

test('a length that was typed is shown again, though texts hold whole twips', () => {
  const { cm, pt, inch } = Metric.c_MetricUnits;
  // 2.5 cm are 1417.32 twips. The whole 1417 are about 24.994 mm, which three plain decimals would
  // show as 2.499, yet 2.5 has to come back.
  const typed = { [cm]: [2.5, 1.27, 21, 0.05, 1.125, -0.75], [pt]: [12.5, 70.85], [inch]: [0.1, 1.125, 0.33] };
  for (const unit of [cm, pt, inch]) {
    Metric.setCurrentMetric(unit);
    const shown = typed[unit].map((length) => Metric.fnRecalcFromMM(CorrectMMToTwips(Metric.fnRecalcToMM(length))));
    expect(shown).toEqual(typed[unit]);
  }
  // Slides hold finer lengths.
  Metric.setCurrentMetric(cm);
  // These lengths skip the step through twips: 24.99 mm must stay 2.499, though the nearby 24.994
  // mm is shown as 2.5.
  expect([2.499, 2.501].map((length) => Metric.fnRecalcFromMM(length * 10))).toEqual([2.499, 2.501]);
});

describe('lockControls', () => {
  // The least that `lockControls` needs of a control. It starts without `keepState`, which the
  // first call fills in.
  const control = (lock: string[], disabled = false) => ({
    options: { lock },
    disabled,
    keepState: undefined as string[] | undefined,
    isDisabled(): boolean {
      return this.disabled;
    },
    setDisabled(value: boolean): void {
      this.disabled = value;
    },
  });

  test('a control is disabled as long as one of its causes holds', () => {
    const button = control(['a', 'b']);
    const other = control(['c'], true);
    // The first call keeps both causes. Lifting "a" leaves "b", so the button stays disabled until
    // "b" is lifted too.
    const states = (
      [
        [['a', 'b'], true],
        ['a', false],
        ['b', false],
      ] as const
    ).map(([causes, lock]) => {
      // The empty place in the list is skipped.
      lockControls(causes, lock, {}, [button, null, other]);
      return button.disabled;
    });
    expect(states).toEqual([true, true, false]);
    // Nothing that it obeys holds the other one.
    expect(other.disabled).toBe(false);
    lockControls('a', true, {}, [button]);
    // "a" is forgotten before "b" is added. The button stands in both lists, but the merged set
    // holds it once.
    lockControls('b', true, { array: [button], merge: true, clear: ['a'] }, [button]);
    expect(button.keepState).toEqual(['b']);
  });
});

test('user names carry groups before a no-break space', () => {
  const name = 'Sales, Lead\u00a0Ann Lee';
  // With the parser off the name comes back whole, and the groups are undefined rather than an
  // empty list.
  expect([UserInfoParser.getParsedName(name), UserInfoParser.getParsedGroups(name)]).toEqual([name, undefined]);
  UserInfoParser.setParser(true);
  expect(UserInfoParser.getParsedName(name)).toBe('Ann Lee');
  expect(UserInfoParser.getParsedGroups(name)).toEqual(['Sales', 'Lead']);
  // A name without groups gives an empty list while the parser is on.
  expect([UserInfoParser.getParsedName('Ann'), UserInfoParser.getParsedGroups('Ann')]).toEqual(['Ann', []]);
  UserInfoParser.setParser(false);
});

// At a ratio of 1.25 the target is 125, equally far from 100 and 150. The first scale stays, as a
// later one must be nearer to replace it; a fallback goes before any scale that doesn't fit
// exactly. Of four addresses the last two are used, and a ratio of 1 takes the first of these.
test.each([
  ['the nearest scale', [{ 100: { normal: 'a' }, 150: { normal: 'b' } }], 1.25, 'a'],
  ['the fallback when no scale fits', [{ 100: { normal: 'a' }, '*': { normal: 'any' } }], 1.25, 'any'],
  ['a fitting scale before the fallback', [{ 100: { normal: 'a' }, '*': { normal: 'any' } }], 1, 'a'],
  [
    'the style of the theme',
    [
      { style: 'light', 100: { normal: 'l' } },
      { style: 'Dark', 100: { normal: 'd' } },
    ],
    1,
    'd',
  ],
  ['the theme itself first', [{ style: 'dark' }, { theme: 'Theme-Night', 100: { normal: 'n' } }], 1, 'n'],
  ['the second of two addresses on a fine screen', ['one', 'two'], 2, 'two'],
  ['the third of four on a coarse one', ['1', '2', '3', '4'], 1, '3'],
])('an icon is chosen by %s', (_name, icons, ratio, url) => {
  // Given surroundings replace the default ones, which would be read from the page. Themes and
  // styles are compared without regard to case.
  expect(getSuitableIcons(icons, { themeId: 'theme-night', isDark: true, ratio })?.normal).toBe(url);
});

/**
 * Agents name other browsers too: Chrome's also says Safari, and that of Explorer 11 says Gecko
 * but not MSIE.
 */
const agent = {
  chrome: 'Mozilla/5.0 (X11) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/120.0 Safari/537.36',
  explorer9: 'Mozilla/5.0 (compatible; MSIE 9.0; Windows NT 6.1; Trident/5.0)',
  explorer11: 'Mozilla/5.0 (Windows NT 6.1; Trident/7.0; rv:11.0) like Gecko',
  safari4: 'Mozilla/5.0 (Macintosh) AppleWebKit/531 (KHTML, like Gecko) Version/4.0 Safari/531',
};
test.each([
  ['chrome', true],
  ['explorer9', false],
  ['explorer11', true],
  ['safari4', false],
] as const)('%s is supported: %s', (name, supported) => {
  expect(isBrowserSupported(browserVersions(agent[name]))).toBe(supported);
});

test('features can be fixed or switched off', () => {
  FeaturesManager.init({ spellcheck: { mode: true, change: false }, tabs: false });
  // The answers come in this order: whether it can be changed, its initial value, whether it is
  // enabled.
  const ask = (name: string) => [
    FeaturesManager.canChange(name),
    FeaturesManager.getInitValue(name),
    FeaturesManager.isFeatureEnabled(name),
  ];
  // A plain `false` switches a feature off but leaves it changeable. A feature that was not named
  // has no initial value and counts as enabled.
  expect(['spellcheck', 'tabs', 'other'].map(ask)).toEqual([
    [false, true, true],
    [true, false, false],
    [true, undefined, true],
  ]);
});

test('a stack gives back what stands in its middle', () => {
  const stack = new IrregularStack<{ id: string }>();
  for (const id of ['a', 'b', 'a']) stack.push({ id });
  // The object is a new one, so entries are found by their content. The last "a" goes: "b" keeps
  // index 1 and the first "a" is still there.
  expect(stack.pop({ id: 'a' })).toEqual({ id: 'a' });
  expect([stack.get(1), stack.exist({ id: 'a' }), stack.get(-1), stack.length()]).toEqual([
    { id: 'b' },
    true,
    undefined,
    2,
  ]);
});

test('languages are named by themselves and in English', () => {
  // The native name comes from the second entry and the English one from the third. The first
  // opening bracket becomes the dash and the last closing one goes, so brackets between them stay.
  expect(displayNames(['x', 'A (b) (c)', 'D (e)'])).toEqual({ native: 'A – b) (c', english: 'D – e' });
  const regions = LanguageInfo.getRegionalData();
  expect(regions.find(({ value }) => value === 0x0407)).toEqual({
    value: 0x0407,
    displayValue: 'Deutsch – Deutschland',
    displayValueEn: 'German – Germany',
    langName: 'de-DE',
  });
  expect(LanguageInfo.getLocalLanguageDisplayName(-1)).toBeUndefined();
  expect(LanguageInfo.getLocalLanguageDisplayName(0x0412)!.native).toBe('한국어 – 대한민국');
  // A single entry may bear this name, or people could not tell two of them apart in a list.
  const spanish = LanguageInfo.getTextLanguages().filter(({ displayValue }) => displayValue === 'Español – España');
  expect(spanish.map(({ langName }) => langName)).toEqual(['es-ES']);
});

test('texts', () => {
  // A place without a value stays as it is written.
  expect(strings.format('{1} of {0}, {2}', 5, 2)).toBe('2 of 5, {2}');
  expect([strings.parseFloat('2,5 cm'), strings.fixedDigits(7, 3, ' ')]).toEqual([2.5, '  7']);
  expect(strings.parseFloat('١٢٫٥')).toBe(12.5);
  // In "1.234,5" the point comes before a comma, so it parts thousands and the comma is the
  // decimal sign. `map` calls the method without its object, which works because it doesn't use
  // `this`.
  expect(
    ['\u22122,5 cm', '１２．５', '1,234.5 pt', '1.234,5', '1\u202f584', '1,234,567'].map(strings.parseFloat),
  ).toEqual([-2.5, 12.5, 1234.5, 1234.5, 1584, 1234567]);
  // A lone comma is read as the decimal sign even before three digits: "1,234" gives 1.234.
  expect(['2,5,', '1.2.3', '1,234', '12 pt 300'].map(strings.parseFloat)).toEqual([2.5, 1.2, 1.234, 12]);
  // The initials are those of the first and the last word. A character made of two code units
  // stays whole.
  expect([getUserInitials('ann maria lee'), getUserInitials('😀x'), getUserInitials('')]).toEqual(['AL', '😀', '']);
});
