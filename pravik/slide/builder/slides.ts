/*
 * Puts the script methods on the wrappers of presentations, slides, notes pages, layouts and
 * masters. Each table entry names the arguments it takes and a body that works on the model object
 * inside the wrapper; results go back wrapped again. Changes to the model happen at once, but the
 * view, and equations that need the cursor, wait until the script has ended. Methods that decline
 * a request check first and answer false or null, mostly before anything has changed. The helpers
 * for adding and removing drawings are shared by these tables and exported.
 */
import { argument, flag, ifGiven, list, text, whole, wrapped, written } from '../../common/builder/arguments.ts';
import { whenScriptEnds } from '../../common/builder/run.ts';
import { addWrapperMethods, isDeclared, methodFor } from '../../common/builder/wrapper.ts';
import { canBeGrouped } from '../../common/interaction/commands/groupCommands.ts';
import { numbersOf } from '../../common/shapes/binary/drawingNumbers.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { private_CreateCommentData } from '../../word/builder/comments.ts';
import { ApiDocumentContent, ApiDrawing } from '../../word/builder/frame.ts';
import { inputType } from '../../word/builder/values.ts';
import { nameComment, SlideComment } from '../comments/slideComments.ts';
import type { CPresentation } from '../model/CPresentation.ts';
import type { SlideBase } from '../model/SlideBase.ts';
import { ApiAnimationSequence } from './animations.ts';
import {
  ApiLayout,
  ApiMaster,
  ApiNotesPage,
  ApiPresentation,
  ApiSlide,
  ApiSlideBase,
  ApiTheme,
  GetApiDrawing,
  inEMU,
  inMM,
  presentationOf,
} from './frame.ts';
import { slidesToJson } from './json.ts';
import { keepNotes } from './slideNodes.ts';
import { ApiSlideShowTransition } from './transitions.ts';

const refused = { refused: false };

/** The view learns of new slides when the script has ended. */
function followCurrentSlide(): void {
  // CurPage is read when this runs, not when it was scheduled, so after several changes the view
  // follows the slide that is current at the end.
  const model = presentationOf();
  model.DrawingDocument?.m_oWordControl.onLayoutChanged();
  model.showSlide(model.CurPage);
}
function show(model: CPresentation, index: number): void {
  model.showSlide(index);
  whenScriptEnds(followCurrentSlide);
}

type Questions = Readonly<Record<string, (() => unknown) | undefined>>;
const presentation = methodFor<ApiPresentation>();
addWrapperMethods('ApiPresentation', ApiPresentation, 'presentation', {
  GetSlidesCount: presentation([], ({ Presentation: { Slides } }) => Slides.length),
  GetSlide: presentation([whole()], ({ Presentation: { Slides } }, index) =>
    Slides[index] ? new ApiSlide(Slides[index]) : null,
  ),
  GetAllSlides: presentation([], ({ Presentation: { Slides } }) => Slides.map((slide) => new ApiSlide(slide))),
  GetCurrentSlide: presentation([], ({ Presentation: { Slides, CurPage } }) =>
    Slides[CurPage] ? new ApiSlide(Slides[CurPage]) : null,
  ),
  GetMaster: presentation([whole()], ({ Presentation: { slideMasters } }, index) =>
    slideMasters[index] ? new ApiMaster(slideMasters[index]) : null,
  ),
  GetAllSlideMasters: presentation([], ({ Presentation: { slideMasters } }) =>
    slideMasters.map((master) => new ApiMaster(master)),
  ),
  SlidesToJSON: presentation(
    [
      whole(undefined, undefined, 0),
      whole(undefined, undefined, Number.NaN),
      ...Array.from({ length: 4 }, () => flag(false)),
    ],
    ({ Presentation: { Slides } }, start, last, hasLayout, hasMaster, hasAllLayouts, hasTableStyles) => {
      // NaN stands for a last index that was not given and means the final slide. Of 5 slides, a
      // start of 2 alone gives an end of 4 and slice(2, 5), which is three slides. An empty
      // presentation gives an end of -1 and is turned down by the next line.
      const end = Number.isNaN(last) ? Slides.length - 1 : last;
      if (start < 0 || end < 0 || start >= Slides.length || end >= Slides.length) return undefined;
      // The design travels whole, so asking for the layout, the master or all layouts brings it
      // in; just the last of these also widens which layouts it holds.
      return slidesToJson(Slides.slice(start, end + 1), {
        hasDesign: hasLayout || hasMaster || hasAllLayouts,
        hasAllLayouts,
        hasTableStyles,
      });
    },
  ),
  /** An equation at the cursor, once the script has ended. */
  AddMathEquation: presentation([text(''), text('unicode')], ({ Presentation }, value, form) => {
    // The call answers true before the equation exists, as the work is done at the cursor after
    // the script.
    whenScriptEnds(() => {
      // Selected content goes first, so that the equation takes its place.
      if (Presentation.IsSelectionUse()) Presentation.onTarget('Remove', 1, false, true, true);
      Presentation.AddParaMath();
      // The equation just inserted is the current one, hence the order: first insert it empty,
      // then give it its content.
      Presentation.GetCurrentMath()?.ConvertView(false, inputType(form), value);
    });
    return true;
  }),
  /** A new master gets layouts like those that there are, so that slides can be made after it. */
  AddMaster: presentation(
    [wrapped([ApiMaster])],
    ({ Presentation }, { Master }) => {
      const { slideMasters } = Presentation;
      if (slideMasters.includes(Master)) return false;
      const model = slideMasters[0];
      // A master that brings layouts of its own is left as it is. So is one added to a
      // presentation without masters, as there is nothing to copy from.
      if (model && !Master.sldLayoutLst.length) {
        // The drawings are taken from a duplicate, so the first master keeps its own. They go on
        // top of what the new master already shows, in their old order, because the position is
        // read again for each.
        const like = model.createDuplicate();
        for (const drawing of like.cSld.spTree) addDrawing(Master, drawing, Master.cSld.spTree.length);
        Master.setTxStyles(model.txStyles?.createDuplicate() ?? null);
        Master.setClMapOverride(like.clrMap);
        for (const one of model.sldLayoutLst)
          Master.addToSldLayoutLstToPos(Master.sldLayoutLst.length, one.createDuplicate());
      }
      // Added last, when its drawings, styles and layouts are complete.
      Presentation.addSlideMaster(Master);
      return true;
    },
    refused,
  ),
  /** What a question to all slides, masters and layouts comes to, one after the other. */
  _collectAllObjects: presentation([text()], ({ Presentation: { Slides, slideMasters } }, name) => {
    const owners: ApiSlideBase[] = [
      ...Slides.map((one) => new ApiSlide(one)),
      ...slideMasters.map((one) => new ApiMaster(one)),
      ...slideMasters.flatMap(({ sldLayoutLst }) => sldLayoutLst.map((one) => new ApiLayout(one))),
    ];
    return owners.flatMap((owner) => {
      // The name comes from the script: just declared methods that begin with Get are called, so
      // nothing that changes the model under another name can be reached. They get no arguments.
      const ask = name.startsWith('Get') && isDeclared(owner, name) ? (owner as unknown as Questions)[name] : undefined;
      // An owner without the method adds nothing. Lists are joined into one, while a single
      // answer, even null, stays as an entry.
      return ask ? ask.call(owner) : [];
    });
  }),
  GetWidth: presentation([], ({ Presentation }) => inEMU(Presentation.Width)),
  GetHeight: presentation([], ({ Presentation }) => inEMU(Presentation.Height)),
  /** A slide stands in one place: one that is in already stays there. */
  AddSlide: presentation(
    [wrapped([ApiSlide]), whole(undefined, undefined, -1)],
    ({ Presentation }, { Slide }, position) => {
      const { Slides } = Presentation;
      if (Slides.includes(Slide)) return false;
      // A position outside the list means the end: with 3 slides, 1 inserts before the second,
      // while -1, 3 and 7 all append.
      const at = position >= 0 && position < Slides.length ? position : Slides.length;
      Presentation.adoptSlide(Slide);
      Presentation.insertSlide(at, Slide);
      show(Presentation, at);
      return true;
    },
    refused,
  ),
  /** All of them go with a count of 0. */
  RemoveSlides: presentation(
    [ifGiven(whole(undefined, undefined, 0)), ifGiven(whole(undefined, undefined, 0))],
    ({ Presentation }, start, count) => {
      const { length } = Presentation.Slides;
      // A count of 0 becomes the full length and is then cut to what is left from `start`: of 5
      // slides, a start of 3 removes 2, whether the count is 0 or 4. A negative count is refused
      // below.
      const most = Math.min(count || length, length - start);
      if (start < 0 || start >= length || most <= 0) return false;
      // Kept from before the removals, since the sum below reckons with the old positions.
      const { CurPage } = Presentation;
      // The same index each time, as the following slides move up into the gap.
      for (let removed = 0; removed < most; removed++) Presentation.removeSlide(start);
      // Finds where the current slide ends up. With 2 slides removed from 1 on, slide 4 becomes 2,
      // slide 0 stays, and a removed slide 2 gives way to slide 0, the one before the gap.
      const kept = CurPage < start ? CurPage : CurPage >= start + most ? CurPage - most : start - 1;
      const last = Presentation.Slides.length - 1;
      // When the first slides go, the sum can come to -1 and is raised to 0; with no slides left,
      // -1 is shown on purpose.
      show(Presentation, last < 0 ? -1 : Math.min(Math.max(kept, 0), last));
      return true;
    },
    refused,
  ),
});

// What slides, layouts and masters have in common

export function addDrawing(owner: SlideBase, drawing: CGraphicObjectBase, position: number): void {
  // The mark is cleared before the drawing goes in, so that none stands in the tree while marked
  // as deleted.
  drawing.setBDeleted(false);
  owner.addToSpTreeToPos(position, drawing);
}

export function removeDrawings(owner: SlideBase, position: number, count: number): void {
  // The tree closes up after each removal, so the position stays the same. Callers make sure that
  // `count` drawings are there.
  for (let removed = 0; removed < count; removed++) owner.removeFromSpTreeByPos(position);
  const { timing } = owner;
  // Animation is cut down to the drawings that remain, so this must come after the removals. It is
  // set anew just when the result is another object.
  const rest = timing?.forDrawings(numbersOf(owner.cSld.spTree)) ?? null;
  if (rest !== timing) owner.setTiming(rest);
}

/**
 * A parent alone is not enough: it must also list the drawing in its tree.
 */
export const isPlaced = (drawing: CGraphicObjectBase): boolean =>
  (drawing.parent as unknown as SlideBase | null)?.cSld?.spTree.includes(drawing) ?? false;

/** Nobody selects what masters and layouts show: their drawings become a group where they stand. */
function groupBehind(model: SlideBase, drawings: readonly CGraphicObjectBase[]): ApiDrawing | null {
  const { spTree } = model.cSld;
  // Filtering the tree, not the given list, keeps the members in stacking order, whatever order
  // the script named them in.
  const members = spTree.filter((one) => drawings.includes(one));
  const presentation = presentationOf();
  if (!members.every(canBeGrouped)) return null;
  for (const drawing of members) drawing.recalculate();
  // The group takes the place of its topmost member, less the members that go from below it. In A
  // B C D, grouping A and C gives 2 + 1 - 2 = 1, and the result is B, group, D.
  const place = spTree.indexOf(members.at(-1)!) + 1 - members.length;
  // Layouts and masters have no controller here, so that of the current slide is borrowed; without
  // one there is no group. The tree is untouched up to this point.
  const group = presentation.getGraphicController(presentation.CurPage)?.getGroup(members);
  if (!group) return null;
  for (const drawing of members) model.removeFromSpTreeByPos(spTree.indexOf(drawing));
  addDrawing(model, group, place);
  return GetApiDrawing(group);
}

const base = methodFor<ApiSlideBase>();
addWrapperMethods('ApiSlideBase', ApiSlideBase, 'slideBase', {
  GetAllDrawings: base([], ({ model }) => model.cSld.spTree.map(GetApiDrawing)),
  AddObject: base(
    [wrapped([ApiDrawing])],
    ({ model }, { Drawing }) => {
      // A drawing stands in one place: members of groups and drawings already in a tree are
      // refused.
      if (Drawing.group || isPlaced(Drawing)) return false;
      addDrawing(model, Drawing, model.cSld.spTree.length);
      return true;
    },
    refused,
  ),
  /** The effects of a drawing go with it. */
  RemoveObject: base(
    [ifGiven(whole(undefined, undefined, -1)), ifGiven(whole(undefined, undefined, 1))],
    ({ model }, position, count) => {
      const { length } = model.cSld.spTree;
      if (position < 0 || position >= length) return false;
      // A count that is 0, negative or larger than the whole tree means 1; any other is cut to
      // what follows. With 5 drawings and position 3, a count of 4 removes 2, but a count of 9
      // removes 1.
      removeDrawings(model, position, count <= 0 || count > length ? 1 : Math.min(count, length - position));
      return true;
    },
    refused,
  ),
  GetTheme: base([], ({ model }) => {
    const { theme, master } = model.getParentObjects();
    return theme && new ApiTheme(theme, (master as never) ?? null);
  }),
  GroupDrawings: base([list()], ({ model }, given) => {
    const drawings = given.flatMap((one) => (one instanceof ApiDrawing ? one.Drawing : []));
    const isOwn = drawings.every((one) => model.cSld.spTree.includes(one));
    // Entries that are not drawings were dropped above, so a shorter list shows that there were
    // some, and the whole request is declined.
    if (drawings.length < 2 || drawings.length < given.length || !isOwn) return null;
    // Slides have a controller for their drawings; layouts and masters take the other way.
    if (!('graphicObjects' in model)) return groupBehind(model, drawings);
    const controller = (model as ApiSlide['model']).graphicObjects;
    const page = presentationOf().GetSlideIndex(model);
    // The group is made from the selection, so what was selected before must be cleared or it
    // would be grouped too.
    controller.resetSelection();
    for (const drawing of drawings) {
      drawing.recalculate();
      controller.selectObject(drawing, page);
    }
    const group = controller.createGroup();
    return group && GetApiDrawing(group);
  }),
});

const notes = methodFor<ApiNotesPage>();
addWrapperMethods('ApiNotesPage', ApiNotesPage, 'notesPage', {
  GetBodyShape: notes([], ({ Slide }) => {
    const shape = presentationOf().getNotesShape(Slide);
    return shape && GetApiDrawing(shape);
  }),
});

const slide = methodFor<ApiSlide>();
/**
 * Scripts give positions in EMU and the model takes millimetres, so 36000 becomes 1. NaN and
 * infinite numbers are not accepted.
 */
const length = argument(
  'number',
  (value) => (typeof value === 'number' && Number.isFinite(value) ? inMM(value) : undefined),
  0,
);
addWrapperMethods('ApiSlide', ApiSlide, 'slide', {
  GetSlideIndex: slide([], ({ Slide }) => presentationOf().GetSlideIndex(Slide)),
  GetLayout: slide([], ({ Slide: { Layout } }) => Layout && new ApiLayout(Layout)),
  AddComment: slide(
    [length, length, text(), text(''), text('')],
    ({ Slide }, x, y, said, author, userId) => {
      if (!said) return false;
      const data = private_CreateCommentData(said, author, userId);
      nameComment(data, presentationOf().CommentAuthors);
      // A new list goes through the setter; the old one is not changed in place.
      Slide.setComments([...Slide.comments, new SlideComment(data, x, y)]);
      return true;
    },
    refused,
  ),
  GetNotesPage: slide([], ({ Slide }) => Slide.notes && new ApiNotesPage(Slide)),
  GetNotesText: slide([], ({ Slide }) => presentationOf().getNotesText(Slide)),
  AddNotesText: slide(
    [written()],
    ({ Slide }, added) => {
      // Creates the notes if there are none, since the shape sought next belongs to them.
      keepNotes(Slide);
      const paragraph = presentationOf().getNotesShape(Slide)?.getDocContent()?.GetFirstParagraph();
      if (!paragraph) return false;
      const run = paragraph.createRun();
      run.AddText(added);
      // Goes in before the last element of the paragraph, which has to stay last: with 3 elements
      // the run gets index 2.
      paragraph.AddToContent(paragraph.Content.length - 1, run);
      return true;
    },
    refused,
  ),
  GetTransition: slide([], ({ Slide }) => new ApiSlideShowTransition(Slide)),
  GetMainSequence: slide([], ({ Slide }) => new ApiAnimationSequence(Slide)),
  GetInteractiveSequence: slide([wrapped([ApiDrawing])], ({ Slide }, { Drawing }) =>
    Slide.cSld.spTree.includes(Drawing) ? new ApiAnimationSequence(Slide, Drawing.getFormatId() ?? null) : null,
  ),
  Duplicate: slide([], ({ Slide }) => new ApiSlide(Slide.createDuplicate())),
  SetVisible: slide([flag()], ({ Slide }, isShown) => {
    Slide.setShow(isShown);
    return true;
  }),
});

const layout = methodFor<ApiLayout>();
addWrapperMethods('ApiLayout', ApiLayout, 'layout', {
  GetName: layout([], ({ Layout }) => Layout.cSld.name ?? ''),
  GetMaster: layout([], ({ Layout: { Master } }) => Master && new ApiMaster(Master)),
  MoveTo: layout(
    [whole()],
    ({ Layout }, position) => {
      const { Master } = Layout;
      const from = Master?.sldLayoutLst.indexOf(Layout) ?? -1;
      // A layout without a master, or one that its master does not list, cannot be moved. The
      // position must be an existing index, so the end is length - 1.
      if (!Master || from < 0 || position < 0 || position >= Master.sldLayoutLst.length) return false;
      Master.moveLayouts([from], position);
      return true;
    },
    refused,
  ),
});

const master = methodFor<ApiMaster>();
addWrapperMethods('ApiMaster', ApiMaster, 'master', {
  GetAllLayouts: master([], ({ Master }) => Master.sldLayoutLst.map((one) => new ApiLayout(one))),
  GetLayout: master([whole()], ({ Master: { sldLayoutLst } }, index) =>
    sldLayoutLst[index] ? new ApiLayout(sldLayoutLst[index]) : null,
  ),
  /** One master always stays, and so does one whose layouts slides use. */
  Delete: master([], ({ Master }) => {
    const model = presentationOf();
    // A master that is not in the presentation gives -1 and is refused below with the others.
    const index = model.slideMasters.indexOf(Master);
    const isUsed = model.Slides.some(({ Layout }) => Layout?.Master === Master);
    if (index < 0 || model.slideMasters.length < 2 || isUsed) return false;
    model.removeSlideMaster(index, 1);
    return true;
  }),
});
/**
 * Null for drawings that have no text content, whether they lack the method or it returns nothing.
 */
export const contentOf = (drawing: CGraphicObjectBase): ApiDocumentContent | null => {
  const content = drawing.getDocContent?.();
  return content ? new ApiDocumentContent(content) : null;
};
