import { commonIcons } from '../../component/icons/common.ts';
import type { Drawings } from '../../component/icons/drawing.ts';

/** Icons that only the title bar has. */
export const headerIcons: Drawings = {
  'btn-sheet-view': commonIcons['btn-eye']!,
  'btn-quick-print': {
    line: 'M5.5 7.5v-5h9v5M5.5 13.5h-3v-6h15v6h-3M5.5 11.5h9v6h-9z',
    accentFill: 'M9.8 12.2 7.6 15.2h1.8l-.6 2 2.6-3.1H9.6z',
  },
  'btn-start-over': { line: 'M3.5 3.5h13v9h-13zM10 12.5v4M7 16.5h6', accentFill: 'M8.5 5.8v4.4l3.6-2.2z' },
  'btn-crypted': {
    line: 'M10 2.5l6.5 2.4v4.6c0 3.9-2.6 6.6-6.5 8-3.9-1.4-6.5-4.1-6.5-8V4.9z',
    accent: 'M7.3 10l2 2 3.6-4',
  },
};
