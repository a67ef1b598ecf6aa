import { editor } from '../base/globals.ts';

/** The texts of charts and diagrams are no paragraphs to people: they show no marks for spaces and ends. */
export function withoutMarks(draw: () => void): void {
  const areShown = editor?.ShowParaMarks;
  if (!editor || !areShown) {
    draw();
    return;
  }
  editor.ShowParaMarks = false;
  try {
    draw();
  } finally {
    editor.ShowParaMarks = areShown;
  }
}
