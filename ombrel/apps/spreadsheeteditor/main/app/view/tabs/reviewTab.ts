/*
 * Brings together comments and the protection of sheets, workbooks and single cells. Commands for
 * comments either tell the app through events, where a list or an input has to appear, or call the
 * engine directly. Settling and removing share one set of three entries, built by the same helper,
 * so both always offer the same scopes. Protection has dialogs for what needs an answer and simple
 * toggles for the marks on cells, and the engine is asked for the state of each.
 */
import { NotificationCenter } from '../../../../../common/main/lib/core/NotificationCenter.ts';
import { texts } from '../../../../../common/main/lib/util/Locale.ts';
import type { Api } from '../../engine.ts';
import {
  showCertainPeopleDialog,
  showOpenCellsDialog,
  toggleSheetProtection,
  toggleWorkbookProtection,
} from '../protectionDialogs.ts';
import { has, hasCells, type RibbonTab } from './RibbonTab.ts';

const t = texts('SSE.Views.ReviewTab', {
  textTab: 'Review',
  capComment: 'Comment',
  tipComment: 'Comment on the cell, or answer (Shift+F2)',
  capNext: 'Next comment',
  capAll: 'All comments',
  capResolve: 'Settle',
  tipResolve: 'Settle comments',
  capRemove: 'Remove',
  tipRemove: 'Remove comments',
  textThis: 'The comment on the cell',
  textMine: 'My comments',
  textAllOfThem: 'All comments',
  capSheet: 'Protect sheet',
  tipSheet: 'Let nobody change the locked cells',
  capWorkbook: 'Protect workbook',
  tipWorkbook: 'Let nobody add, rename, move or delete sheets',
  capOpen: 'Allowed cells',
  tipOpen: 'Cells that people may change all the same',
  textOpen: 'Allow the selected cells…',
  textClose: 'Allow them no longer',
  capPeople: 'For certain people',
  tipPeople: 'Cells that only some people change or see',
  textPeople: 'Let certain people change the selected cells…',
  textEverybody: 'Let everybody change them again',
  capLocked: 'Locked',
  tipLocked: 'The cells can’t be changed while the sheet is protected',
  capHidden: 'Hidden formulas',
  tipHidden: 'The formulas aren’t shown while the sheet is protected',
});

/**
 * Both values are booleans and look alike in a call, so their order matters: first whose comments,
 * then whether just the one at the cell. They are spread in this order into the engine's calls.
 */
type WhichComments = [isMine: boolean, isCurrent: boolean];
/**
 * Both false means no limit, hence all comments. The captions are kept as keys and looked up
 * later, which lets the type check that each of them exists.
 */
const whichComments: [caption: keyof typeof t, ...WhichComments][] = [
  ['textThis', false, true],
  ['textMine', true, false],
  ['textAllOfThem', false, false],
];

/** A command for one comment, for those of the person, or for all. */
const chosen = (run: (api: Api, ...which: WhichComments) => void) =>
  whichComments.map(([caption, ...which]) => ({
    caption: t[caption],
    // The check and the action get the same pair, so an entry is offered exactly when its own
    // scope has comments. For "My comments" the engine is asked with true and false, and then
    // settles or removes with true and false.
    isOffered: (api: Api) => api.kwe_hasComments(...which),
    run: (api: Api) => run(api, ...which),
  }));

/**
 * Commands for reading or writing comments carry isForComments, and the two that change many at
 * once name a lock too. Keep these marks when adding a similar command.
 */
export const reviewTab = (): RibbonTab => ({
  action: 'review',
  caption: t.textTab,
  dataHintTitle: 'R',
  groups: [
    ['newcomment nextcomment allcomments resolvecomments removecomments'],
    ['protectsheet protectworkbook'],
    ['opencells certainpeople lockedcells hiddenformulas'],
  ],
  commands: {
    newcomment: {
      icon: 'btn-comment',
      hint: t.tipComment,
      caption: t.capComment,
      isOffered: hasCells,
      isForComments: true,
      // The event starts the comment, so the engine passed to run isn't needed.
      run: () => NotificationCenter.trigger('comment:new'),
      // Lit while the cell has a comment, which tells people that they would answer one instead of
      // starting one.
      isOn: (api) => api.kwe_getCommentAtCursor() !== null,
    },
    nextcomment: {
      icon: 'btn-comment-next',
      hint: t.capNext,
      caption: t.capNext,
      isForComments: true,
      isOffered: has('comments'),
      run: (api) => api.kwe_showNextComment(),
    },
    allcomments: {
      icon: 'btn-comments',
      hint: t.capAll,
      caption: t.capAll,
      isForComments: true,
      run: () => NotificationCenter.trigger('comment:list'),
    },
    resolvecomments: {
      icon: 'btn-resolve',
      hint: t.tipResolve,
      caption: t.capResolve,
      isForComments: true,
      lock: ['Objects'],
      menu: chosen((api, ...which) => api.kwe_ResolveAllComments(...which)),
    },
    removecomments: {
      icon: 'btn-delete',
      hint: t.tipRemove,
      caption: t.capRemove,
      isForComments: true,
      lock: ['Objects'],
      menu: chosen((api, ...which) => api.kwe_RemoveAllComments(...which)),
    },
    protectsheet: {
      icon: 'btn-protect-sheet',
      hint: t.tipSheet,
      caption: t.capSheet,
      run: toggleSheetProtection,
      // The state comes from the engine, not from the click: if somebody cancels the dialog, the
      // button follows what really holds.
      isOn: (api) => api.kwe_isSheetProtected(),
    },
    protectworkbook: {
      icon: 'btn-protect-workbook',
      hint: t.tipWorkbook,
      caption: t.capWorkbook,
      run: toggleWorkbookProtection,
      isOn: (api) => api.kwe_isWorkbookProtected(),
    },
    opencells: {
      icon: 'btn-open-cells',
      hint: t.tipOpen,
      caption: t.capOpen,
      isOffered: hasCells,
      menu: [
        { caption: t.textOpen, run: showOpenCellsDialog },
        {
          caption: t.textClose,
          // With no open ranges there is nothing to take back, and the entry isn't offered.
          isOffered: (api) => api.kwe_getOpenRanges().length > 0,
          // The ranges are read again at the click, so this takes away all that exist by then and
          // not merely those of the selected cells.
          run: (api) => api.kwe_removeOpenRanges(api.kwe_getOpenRanges()),
        },
      ],
    },
    certainpeople: {
      icon: 'btn-certain-people',
      hint: t.tipPeople,
      caption: t.capPeople,
      isOffered: hasCells,
      // The same question lights the button and offers the entry that undoes it, so the two agree.
      isOn: (api) => api.kwe_hasUserProtectedRange(),
      menu: [
        { caption: t.textPeople, run: showCertainPeopleDialog },
        {
          caption: t.textEverybody,
          isOffered: (api) => api.kwe_hasUserProtectedRange(),
          // Takes no ranges, unlike its counterpart for open cells: the engine itself decides
          // which ones are meant.
          run: (api) => api.kwe_removeUserProtectedRanges(),
        },
      ],
    },
    lockedcells: {
      icon: 'btn-locked',
      hint: t.tipLocked,
      caption: t.capLocked,
      isOffered: hasCells,
      // Sets a mark on the cells and doesn't protect anything by itself; it takes effect once the
      // sheet is protected. The same goes for hidden formulas.
      run: (api, isOn) => api.kwe_setCellLocked(isOn),
      isOn: (api) => api.kwe_isCellLocked(),
    },
    hiddenformulas: {
      icon: 'btn-formulas',
      hint: t.tipHidden,
      caption: t.capHidden,
      isOffered: hasCells,
      run: (api, isOn) => api.kwe_setFormulaHidden(isOn),
      isOn: (api) => api.kwe_isFormulaHidden(),
    },
  },
});
