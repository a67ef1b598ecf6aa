/*
 * Turns the bytes of an OpenDocument presentation into a PresentationML package. The pages are
 * written one after another, each with its shapes, transition, timing, notes and comments, while
 * masters, layouts and the notes master are made when a slide first needs them. Names of slide
 * parts are reserved before any slide is written, so that links can point forward. The
 * presentation part comes at the end, because it lists the masters, slides and shows that the
 * earlier steps have gathered.
 */
import { Types } from '#pravik/common/xml/package/partTypes.ts';
import { type PartLinks, TargetPackage } from '../../package/TargetPackage.ts';
import { NewComments } from '../../pptx/newComments.ts';
import { type XmlElement, xml } from '../../xml/XmlElement.ts';
import { initialsIn, plainComment, timeIn } from '../base/annotations.ts';
import { takeInformation } from '../base/information.ts';
import { emu, inEmu, points } from '../base/measures.ts';
import { OdfElement } from '../base/OdfElement.ts';
import { OdfPackage } from '../base/OdfPackage.ts';
import type { Properties, StyleSheet } from '../base/StyleSheet.ts';
import { boxOf, transformElement } from '../drawing/placement.ts';
import { ShapeNumbers, ShapeWriter } from '../drawing/ShapeWriter.ts';
import { fillElement } from '../drawing/surfaces.ts';
import { themeElement } from '../drawing/theme.ts';
import { timingOf } from './animations.ts';
import { type Layout, layoutOfPage, layouts, masterStyles, placeholdersOf } from './layouts.ts';
import { leaveToMaster } from './leaveToMaster.ts';
import { transitionOf } from './transition.ts';

/** The place on a page of notes where its slide is seen. */
const slidePicture = (node: OdfElement, id: number): XmlElement =>
  xml(
    'p:sp',
    {},
    xml(
      'p:nvSpPr',
      {},
      xml('p:cNvPr', { id, name: 'Slide Image' }),
      xml('p:cNvSpPr', {}, xml('a:spLocks', { noGrp: 1, noRot: 1, noChangeAspect: 1 })),
      xml('p:nvPr', {}, xml('p:ph', { type: 'sldImg' })),
    ),
    xml('p:spPr', {}, transformElement('a:xfrm', boxOf(node)), xml('a:prstGeom', { prst: 'rect' }, xml('a:avLst'))),
  );

/**
 * Serves the slide masters and the notes master alike: backgrounds take the light colors of the
 * theme and texts the dark ones.
 */
const colorMap = {
  ...{ bg1: 'lt1', tx1: 'dk1', bg2: 'lt2', tx2: 'dk2', accent1: 'accent1', accent2: 'accent2', accent3: 'accent3' },
  ...{ accent4: 'accent4', accent5: 'accent5', accent6: 'accent6', hlink: 'hlink', folHlink: 'folHlink' },
};

/** What stands on masters, and only on those slides that ask for it. */
const pageFields = new Set(['footer', 'date-time', 'page-number']);

/** The standard has none on slides: programs that write them there give them a name of their own. */
const isComment = ({ name }: OdfElement): boolean => /^office(ooo)?:annotation$/.test(name);

/** Comments have their place in steps of an eighth of a point. */
const stepsPerPoint = 8;

/**
 * Wraps shapes in the root group, which takes the id 1 for itself. Their order is the order of
 * drawing, so later shapes cover earlier ones.
 */
const tree = (shapes: readonly XmlElement[]): XmlElement =>
  xml(
    'p:spTree',
    {},
    xml('p:nvGrpSpPr', {}, xml('p:cNvPr', { id: 1, name: '' }), xml('p:cNvGrpSpPr'), xml('p:nvPr')),
    xml('p:grpSpPr'),
    shapes,
  );

/**
 * Layouts, slides and pages of notes keep the color map of their master with this.
 */
const inherited = (): XmlElement => xml('p:clrMapOvr', {}, xml('a:masterClrMapping'));

/** Writes the pages of a presentation. */
class SlideShow {
  private readonly pack: OdfPackage;
  private readonly file: TargetPackage;
  private readonly body: OdfElement;
  /**
   * Parts of layouts by type and name of the master, as in 'tx Default'. No type has a space in
   * it, so two pairs can't share a key. Not to be confused with the imported list of the same
   * name, which holds the kinds of layouts.
   */
  private readonly layouts = new Map<string, string>();
  /** How the text of titles and outlines looks, by the names of masters. */
  private readonly looks = new Map<string, XmlElement>();
  /** The parts of the slides, in their order. */
  private readonly parts: string[] = [];
  /**
   * Its length also numbers the next master, so an entry is added only when a master is complete.
   */
  private readonly masterIds: XmlElement[] = [];
  private readonly main: PartLinks;
  /**
   * Stays undefined until a slide with real notes turns up.
   */
  private notesMaster: string | undefined;
  private readonly newComments = new NewComments();

  constructor(pack: OdfPackage, file: TargetPackage) {
    this.pack = pack;
    this.file = file;
    this.body = pack.body('office:presentation');
    this.main = file.linksOf(Types.presentation.filename);
  }

  /**
   * Each master, that of the notes included, gets a theme through its own links. The font is that
   * of the default text of shapes, or Arial if none is set.
   */
  private theme(links: PartLinks): void {
    const styles = this.pack.contentStyles;
    links.add(Types.themePresentation, () =>
      themeElement(styles.font(styles.properties('graphic', undefined, 'text')) ?? 'Arial'),
    );
  }

  /**
   * Gives undefined without a visible fill. A slide then has no background of its own and shows
   * that of its master.
   */
  private background(styles: StyleSheet, properties: Properties, links: PartLinks): XmlElement | undefined {
    const fill = fillElement({ pack: this.pack, styles, links }, properties);
    return fill && fill.name !== 'a:noFill' ? xml('p:bg', {}, xml('p:bgPr', {}, fill, xml('a:effectLst'))) : undefined;
  }

  /** Gives the part of the layout that slides with a master refer to. */
  private layoutOf(name: string, { type }: Layout): string {
    // The first request for a master writes it with all its layouts, whichever type was asked for.
    // Later requests end here.
    const known = this.layouts.get(`${type} ${name}`);
    if (known) return known;
    const { pack, file } = this;
    const master = this.pack.masters.get(name);
    const styles = pack.masterStyles;
    const number = this.masterIds.length + 1;
    // The name is needed before the content: the layouts refer to the master, and the master,
    // written after them, lists the layouts.
    const masterPart = file.reserve(Types.slideMaster.filename);
    const links = file.linksOf(masterPart);
    const layoutIds = layouts.map((layout, index) => {
      const part = file.reserve(Types.slideLayout.filename);
      this.layouts.set(`${layout.type} ${name}`, part);
      const own = file.linksOf(part);
      own.relate(Types.slideMaster.relationType, masterPart);
      const shapes = placeholdersOf(master, { pack, styles, links: own }, layout);
      file.addXml(
        part,
        Types.slideLayout.contentType,
        xml(
          'p:sldLayout',
          { type: layout.type, preserve: 1 },
          xml('p:cSld', { name: layout.name }, tree(shapes)),
          inherited(),
        ),
      );
      const id = links.relate(Types.slideLayout.relationType, part);
      // Masters and layouts share one range of ids, which starts at 2^31. The first master has
      // 2,147,483,748 and its layouts the four numbers after it; the next master begins 100
      // higher. A master must therefore stay below 100 layouts.
      return xml('p:sldLayoutId', { id: 2_147_483_649 + number * 100 + index, 'r:id': id });
    });
    this.theme(links);
    const page = styles.properties('drawing-page', master?.get('draw:style-name'), 'drawing-page');
    // Used only when the page style of the master names no fill itself.
    const behind = styles.properties('presentation', `${name}-background`, 'graphic');
    const looks = masterStyles(name, { pack, styles, links });
    // Kept for slide, which compares the shapes of its pages with these looks.
    this.looks.set(name, looks);
    const numbers = new ShapeNumbers();
    // Nodes with a presentation class are left to placeholdersOf, or they would stand on the
    // master twice. Both groups draw on the same numbers, so their ids don't clash.
    const shapes = (master?.children ?? []).filter((node) => node.get('presentation:class') === undefined);
    file.addXml(
      masterPart,
      Types.slideMaster.contentType,
      xml(
        'p:sldMaster',
        {},
        xml(
          'p:cSld',
          {},
          this.background(styles, page.get('draw:fill') ? page : behind, links),
          tree([
            ...new ShapeWriter('p', { pack, styles, links }, undefined, numbers).shapes(shapes),
            ...placeholdersOf(master, { pack, styles, links }, undefined, numbers),
          ]),
        ),
        xml('p:clrMap', colorMap),
        xml('p:sldLayoutIdLst', {}, layoutIds),
        looks,
      ),
    );
    const id = this.main.relate(Types.slideMaster.relationType, masterPart);
    this.masterIds.push(xml('p:sldMasterId', { id: 2_147_483_648 + number * 100, 'r:id': id }));
    // Certain to be there, since the loop above has stored every type in the list and the wanted
    // layout comes from that list.
    return this.layouts.get(`${type} ${name}`)!;
  }

  /**
   * Pages name their footer, header or date, and the text itself stands once in the body under
   * that name.
   */
  private declaration(page: OdfElement, kind: string): OdfElement | undefined {
    const name = page.get(`presentation:use-${kind}-name`);
    return this.body.all(`presentation:${kind}-decl`).find((node) => node.get('presentation:name') === name);
  }

  /** The footers and numbers that a slide takes from its master, with their own text. */
  private fields(page: OdfElement, properties: Properties, number: number): OdfElement[] {
    const master = this.pack.masters.get(page.get('draw:master-page-name') ?? '');
    // Copies a node of the master with all it contains and puts the text of this slide where
    // fields stand. It must not change the node itself, which other slides with the same master
    // read too.
    const fill = (node: OdfElement): OdfElement => {
      const copy = new OdfElement(node.name);
      copy.attributes.push(...node.attributes);
      // 'presentation:date-time' gives 'date-time', which leads to the attribute
      // 'presentation:use-date-time-name' of the page. Other nodes give undefined and are copied
      // with their content.
      const kind = /^presentation:(footer|date-time|header)$/.exec(node.name)?.[1];
      const declared = kind ? this.declaration(page, kind) : undefined;
      // Marks a date as not fixed, so that it counts as the current one and not as the written
      // text.
      if (declared?.get('presentation:source') === 'current-date') copy.attributes.push('text:fixed', 'false');
      if (kind) copy.content.push(declared?.text ?? '');
      else if (node.name === 'text:page-number') copy.content.push(String(number));
      else copy.content.push(...node.content.map((part) => (part instanceof OdfElement ? fill(part) : part)));
      return copy;
    };
    return (master?.children ?? []).flatMap((node) => {
      const kind = node.get('presentation:class') ?? '';
      // The style of the page has to say 'true' for a field; without a word about it the field is
      // not shown.
      return pageFields.has(kind) && properties.get(`presentation:display-${kind}`) === 'true' ? [fill(node)] : [];
    });
  }

  private notes(page: OdfElement, slidePart: string, links: PartLinks): void {
    const { pack, file } = this;
    const shapes = (page.child('presentation:notes')?.children ?? []).filter(
      (node) => node.get('presentation:class') === 'notes',
    );
    // Many pages have an empty place for notes, and blank text alone makes no page of notes.
    if (!shapes.some((node) => node.text.trim())) return;
    if (!this.notesMaster) {
      this.notesMaster = file.reserve(Types.notesMaster.filename);
      this.theme(file.linksOf(this.notesMaster));
      const root = xml('p:notesMaster', {}, xml('p:cSld', {}, tree([])), xml('p:clrMap', colorMap));
      file.addXml(this.notesMaster, Types.notesMaster.contentType, root);
    }
    const master = this.notesMaster;
    const part = file.reserve(Types.notesSlide.filename);
    const own = file.linksOf(part);
    // A page of notes refers to its master and its slide, and the slide refers back to it.
    own.relate(Types.notesMaster.relationType, master);
    own.relate(Types.slide.relationType, slidePart);
    links.relate(Types.notesSlide.relationType, part);
    const numbers = new ShapeNumbers();
    const written = new ShapeWriter('p', { pack, styles: pack.contentStyles, links: own }, undefined, numbers).shapes(
      shapes,
    );
    const picture = page.child('presentation:notes')?.child('draw:page-thumbnail');
    // Comes after the shapes are written, because it counts on from the numbers they have used. At
    // the front of the list the picture lies behind the text.
    if (picture) written.unshift(slidePicture(picture, ++numbers.last));
    file.addXml(part, Types.notesSlide.contentType, xml('p:notes', {}, xml('p:cSld', {}, tree(written)), inherited()));
  }

  private comments(page: OdfElement, links: PartLinks): void {
    const comments = page.children.filter(isComment).map((node) => {
      // 36 points become 288 steps. A comment without a place goes to the upper left corner.
      const side = (name: string): number => Math.round((points(node.get(name)) ?? 0) * stepsPerPoint);
      const place = { x: side('svg:x'), y: side('svg:y') };
      return { ...plainComment(node), ...place, initials: initialsIn(node), time: timeIn(node) };
    });
    // Only gathers the comments of this slide; finish in write completes them when all slides are
    // done.
    this.newComments.add(links, comments);
  }

  private slide(page: OdfElement, number: number): XmlElement {
    const { pack, file } = this;
    const styles = pack.contentStyles;
    // The numbers of slides start at 1 and the list at 0.
    const part = this.parts[number - 1]!;
    const links = file.linksOf(part);
    const master = page.get('draw:master-page-name') ?? '';
    // Has to come before the shapes are left to the master, as it also fills in the looks of this
    // master.
    const layout = this.layoutOf(master, layoutOfPage(page));
    links.relate(Types.slideLayout.relationType, layout);
    const properties = styles.properties('drawing-page', page.get('draw:style-name'), 'drawing-page');
    const slideLink = (name: string): string | undefined => {
      // Parts and pages have the same order, so the index of one fits the other. An unknown name
      // gives the index -1 and so no link, while a later slide is found because its part is
      // already reserved.
      const target = this.parts[this.body.all('draw:page').findIndex((one) => one.get('draw:name') === name)];
      return target && links.relate(Types.slide.relationType, target);
    };
    const soundElement = (name: string, node: OdfElement | undefined): XmlElement | undefined => {
      // Each stage may come to nothing: no sound, no stored medium or no relation. The element is
      // then left out as a whole.
      const sound = pack.soundOf(node);
      const sounding = sound && file.addPicture(sound.media);
      const embed = sounding && links.relate(Types.audio.relationType, sounding);
      return embed ? xml(name, { 'r:embed': embed, name: sound.name }) : undefined;
    };
    // Shared by the two writers below, so that the fields and the shapes of the slide don't get
    // the same id. It also learns the places that the timing needs.
    const numbers = new ShapeNumbers();
    // The fields are nodes of the master and need its styles, but they are written into the slide
    // and so use the links of the slide.
    const ofMaster = { pack, styles: pack.masterStyles, links };
    const fields = new ShapeWriter('p', ofMaster, undefined, numbers).shapes(this.fields(page, properties, number));
    const own = new ShapeWriter('p', { pack, styles, links, slideLink, soundElement }, undefined, numbers);
    const shapes = own.shapes(page.children);
    leaveToMaster(shapes, this.looks.get(master)!);
    // Waits until both writers are done, when all shapes of the slide have their numbers.
    numbers.connect();
    const isPlain = properties.get('presentation:background-objects-visible') === 'false';
    const isHidden = properties.get('presentation:visibility') === 'hidden';
    const root = xml(
      'p:sld',
      { showMasterSp: isPlain ? 0 : undefined, show: isHidden ? 0 : undefined },
      xml(
        'p:cSld',
        { name: page.get('draw:name') },
        this.background(styles, properties, links),
        tree([...fields, ...shapes]),
      ),
      inherited(),
      transitionOf(properties, soundElement('p:snd', properties.child('presentation:sound'))),
      timingOf(page, numbers.places),
    );
    this.notes(page, part, links);
    this.comments(page, links);
    file.addXml(part, Types.slide.contentType, root);
    // The standard lets ids of slides begin at 256, which is what the first slide gets.
    return xml('p:sldId', { id: 255 + number, 'r:id': this.main.relate(Types.slide.relationType, part) });
  }

  /** Shows of some of the slides. */
  private customShows(): XmlElement[] {
    const names = this.body.all('draw:page').map((page) => page.get('draw:name'));
    return (this.body.child('presentation:settings')?.all('presentation:show') ?? []).flatMap((show, id) => {
      const slides = (show.get('presentation:pages') ?? '').split(',').flatMap((name) => {
        // Names that fit no page are skipped, and a slide named twice is shown twice.
        const part = this.parts[names.indexOf(name.trim())];
        return part ? xml('p:sld', { 'r:id': this.main.relate(Types.slide.relationType, part) }) : [];
      });
      // The id is the position in the source, counted before empty shows fall out. Ids can thus
      // have gaps, and an unnamed first show is called 'Show 1'.
      const name = show.get('presentation:name') ?? `Show ${id + 1}`;
      return slides.length > 0 ? xml('p:custShow', { name, id }, xml('p:sldLst', {}, slides)) : [];
    });
  }

  /** What a show is to show, and whether it begins again at its end. */
  private showSettings(shows: readonly XmlElement[]): void {
    const settings = this.body.child('presentation:settings');
    const get = (name: string): string | undefined => settings?.get(`presentation:${name}`);
    // Looks among the written shows, so one that was dropped for want of slides can't be chosen.
    const own = shows.find((show) => show.get('name') === get('show'));
    // Counts from 1, with 0 for a page that isn't found. Both 0 and 1 mean the usual start, so
    // only higher numbers matter below.
    const start = this.body.all('draw:page').findIndex((page) => page.get('draw:name') === get('start-page')) + 1;
    const look = {
      loop: get('endless') === 'true' ? 1 : undefined,
      showAnimation: get('animations') === 'disabled' ? 0 : undefined,
      useTimings: get('force-manual') === 'true' ? 0 : undefined,
    };
    const isWindow = get('full-screen') === 'false';
    // Without any departure from the defaults the part is not written.
    const isSaid = own || start > 1 || isWindow || Object.values(look).some((value) => value !== undefined);
    if (!isSaid) return;
    // A chosen show goes before a start page. If the third of five slides is the start, the range
    // runs from 3 to 5. The kind of window must stand before the choice of slides.
    this.main.add(Types.presentationProperties, () =>
      xml(
        'p:presentationPr',
        {},
        xml(
          'p:showPr',
          look,
          xml(isWindow ? 'p:browse' : 'p:present'),
          own
            ? xml('p:custShow', { id: own.get('id') })
            : start > 1
              ? xml('p:sldRg', { st: start, end: this.parts.length })
              : xml('p:sldAll'),
        ),
      ),
    );
  }

  write(): void {
    const { file, pack } = this;
    const { presentation } = Types;
    const pages = this.body.all('draw:page');
    // All names are reserved in a loop of their own, since a link on the first slide may lead to
    // the last.
    for (const _ of pages) this.parts.push(file.reserve(Types.slide.filename));
    const slides = pages.map((page, index) => this.slide(page, index + 1));
    // A presentation without pages still gets a master with its layouts, under an empty name if
    // the source has none.
    if (this.masterIds.length === 0) this.layoutOf([...this.pack.masters.keys()][0] ?? '', layouts[0]!);
    const [anyMaster] = pack.masters.keys();
    // All slides share one size in the target, so the master of the first page decides for them,
    // or the first master if there are no pages.
    const layout = pack
      .pageLayout(pages[0]?.get('draw:master-page-name') ?? anyMaster)
      ?.child('style:page-layout-properties');
    // The standard allows sides from 1 to 56 inches, at 914,400 units an inch; other sizes are
    // brought to the nearer limit.
    const side = (name: string, missing: number): number =>
      Math.min(Math.max(emu(layout?.get(name)) ?? inEmu(missing), 914_400), 51_206_400);
    // Can be read only now, since the slides create the notes master on their way.
    const notes = this.notesMaster;
    const shows = this.customShows();
    this.newComments.finish(this.main);
    file.linksOf('/').relate(presentation.relationType, presentation.filename);
    // The standard fixes the order of these children: masters, notes master, slides, the two sizes
    // and then the custom shows.
    const root = xml(
      'p:presentation',
      {},
      xml('p:sldMasterIdLst', {}, this.masterIds),
      notes
        ? xml(
            'p:notesMasterIdLst',
            {},
            xml('p:notesMasterId', { 'r:id': this.main.relate(Types.notesMaster.relationType, notes) }),
          )
        : undefined,
      xml('p:sldIdLst', {}, slides),
      xml('p:sldSz', { cx: side('fo:page-width', 793.7), cy: side('fo:page-height', 595.3) }),
      xml('p:notesSz', { cx: 6_858_000, cy: 9_144_000 }),
      shows.length > 0 ? xml('p:custShowLst', {}, shows) : undefined,
    );
    this.showSettings(shows);
    file.addXml(presentation.filename, presentation.contentType, root);
  }
}

/** An open-document presentation as a package of the open standard. */
export function odpToPackage(bytes: Uint8Array, log: (line: string) => void): Uint8Array {
  const pack = new OdfPackage(bytes, log);
  const file = new TargetPackage('/ppt', pack.pictures.source, log);
  // Has to be complete before saving, as the parts are collected in the target package until then.
  new SlideShow(pack, file).write();
  takeInformation(pack, file);
  return file.save();
}
