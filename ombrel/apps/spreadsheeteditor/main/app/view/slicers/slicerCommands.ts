import type { Command } from '../tabs/RibbonTab.ts';
import { showSlicerDialog, showTimelineDialog } from './SlicerDialog.ts';
import { slicerTexts as t } from './slicerTexts.ts';

// The buttons that put slicers and timelines onto a sheet.

export const slicerCommand = (): Command => ({
  icon: 'btn-slicer',
  hint: t.tipSlicer,
  caption: t.textSlicer,
  run: showSlicerDialog,
});
export const timelineCommand = (): Command => ({
  icon: 'btn-timeline',
  hint: t.tipTimeline,
  caption: t.textTimeline,
  run: showTimelineDialog,
});
