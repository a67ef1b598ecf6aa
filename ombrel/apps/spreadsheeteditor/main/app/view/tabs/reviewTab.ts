import { texts } from '../../../../../common/main/lib/util/Locale.ts';
import { CommentsDialog, showCommentDialog } from '../CommentDialog.ts';
import { showOpenCellsDialog, toggleSheetProtection, toggleWorkbookProtection } from '../protectionDialogs.ts';
import type { RibbonTab } from './RibbonTab.ts';

const t = texts('SSE.Views.ReviewTab', {
  textTab: 'Review',
  capComment: 'Comment',
  tipComment: 'Comment on the cell, or answer (Shift+F2)',
  capNext: 'Next comment',
  capAll: 'All comments',
  capSheet: 'Protect sheet',
  tipSheet: 'Let nobody change the locked cells',
  capWorkbook: 'Protect workbook',
  tipWorkbook: 'Let nobody add, rename, move or delete sheets',
  capOpen: 'Allowed cells',
  tipOpen: 'Cells that people may change all the same',
  textOpen: 'Allow the selected cells…',
  textClose: 'Allow them no longer',
  capLocked: 'Locked',
  tipLocked: 'The cells can’t be changed while the sheet is protected',
  capHidden: 'Hidden formulas',
  tipHidden: 'The formulas aren’t shown while the sheet is protected',
});

export const reviewTab = (): RibbonTab => ({
  action: 'review',
  caption: t.textTab,
  dataHintTitle: 'R',
  groups: [
    ['newcomment nextcomment allcomments'],
    ['protectsheet protectworkbook'],
    ['opencells lockedcells hiddenformulas'],
  ],
  commands: {
    newcomment: {
      icon: 'btn-comment',
      hint: t.tipComment,
      caption: t.capComment,
      run: showCommentDialog,
      isOn: (api) => api.kwe_getComment() !== null,
    },
    nextcomment: {
      icon: 'btn-comment-next',
      hint: t.capNext,
      caption: t.capNext,
      run: (api) => api.kwe_showNextComment(),
    },
    allcomments: {
      icon: 'btn-comments',
      hint: t.capAll,
      caption: t.capAll,
      run: (api) => void new CommentsDialog(api).show(),
    },
    protectsheet: {
      icon: 'btn-protect-sheet',
      hint: t.tipSheet,
      caption: t.capSheet,
      run: toggleSheetProtection,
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
      menu: [
        { caption: t.textOpen, run: showOpenCellsDialog },
        { caption: t.textClose, run: (api) => api.kwe_removeOpenRanges(api.kwe_getOpenRanges()) },
      ],
    },
    lockedcells: {
      icon: 'btn-locked',
      hint: t.tipLocked,
      caption: t.capLocked,
      run: (api, isOn) => api.kwe_setCellLocked(isOn),
      isOn: (api) => api.kwe_isCellLocked(),
    },
    hiddenformulas: {
      icon: 'btn-formulas',
      hint: t.tipHidden,
      caption: t.capHidden,
      run: (api, isOn) => api.kwe_setFormulaHidden(isOn),
      isOn: (api) => api.kwe_isFormulaHidden(),
    },
  },
});
