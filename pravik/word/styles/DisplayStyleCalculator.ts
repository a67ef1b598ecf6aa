import type { CParaPr } from '../../common/formatting/paragraph/CParaPr.ts';
import type { CStyles } from './CStyles.ts';

/** A content with a cursor or a selection. */
interface SelectedContent {
  /** What all selected paragraphs have in common. */
  GetCalculatedParaPr(): CParaPr | null;
  GetLogicDocument(): { GetStyles(): CStyles | null } | null;
}

/** Tells which style the interface shows as the current one. */
export const DisplayStyleCalculator = {
  /** The name of the style that all selected paragraphs have; empty where they differ. */
  CalculateName(content: SelectedContent): string {
    const styles = content.GetLogicDocument()?.GetStyles();
    return styles?.Get(content.GetCalculatedParaPr()?.PStyle)?.GetName() ?? '';
  },
};
