import { historyitem_SdtPr_Alias, historyitem_SdtPr_DataBinding } from '../../common/base/codes/historyItems.ts';
import { reviewtype_Common } from '../../common/base/codes/textFormatting.ts';
import { viewerPage } from '../../common/base/viewerPage.ts';
import { CustomXmlManager } from '../../common/customxml/CustomXmlManager.ts';
import { prefixesOf } from '../../common/customxml/findPlace.ts';
import { appItemId, coreItemId } from '../../common/customxml/informationData.ts';
import type { CChangesBase } from '../../common/history/changes/CChangesBase.ts';
import { ExecuteNoHistory } from '../../common/history/ExecuteNoHistory.ts';
import { CCore } from '../../common/properties/CCore.ts';
import type { CDocumentContentBase } from '../content/CDocumentContentBase.ts';
import type { CInlineLevelSdt } from '../controls/CInlineLevelSdt.ts';
import type { ContentControl } from '../controls/ContentControl.ts';
import type { SurroundingControl } from '../controls/SurroundingControl.ts';
import { isInRowToGo } from '../paragraph/joinedParagraphs.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import type { CTableCell } from '../table/cell/CTableCell.ts';
import type { CDocument } from './CDocument.ts';
import { controlsChangedBy } from './forms/findControl.ts';

/** Files call one namespace by several prefixes, and need not say that the first element of a name is meant. */
const placeOf = (control: ContentControl): string => {
  const { storeItemID = '', xpath = '', prefixMappings } = control.getDataBinding() ?? {};
  const namespaces = prefixesOf(prefixMappings);
  const path = xpath.replace(/([^/@:]+):/g, (_, prefix: string) => `{${namespaces.get(prefix) ?? prefix}}`);
  return `${storeItemID.toUpperCase()} ${path.replaceAll('[1]', '').trim()}`;
};

const showsProperties = (control: ContentControl): boolean =>
  [coreItemId, appItemId].some((id) => placeOf(control).startsWith(id));

/** Whether a change may have brought a control that shows data, or taken one away. */
function concernsControls(change: CChangesBase): boolean {
  const { Class, Type } = change;
  if ((Class as Partial<ParaRun>).IsRun?.()) return false;
  if (Type >> 16 === historyitem_SdtPr_Alias >> 16) return Type === historyitem_SdtPr_DataBinding;
  const { Items } = change as { Items?: readonly Partial<ParaRun>[] };
  return !Items?.every((item) => item.IsRun?.() && !item.Content!.some((element) => element.IsDrawing()));
}

interface Text {
  CheckRunContent(check: (run: ParaRun) => boolean): boolean;
}
const isOpenChange = (run: ParaRun): boolean => run.GetReviewType() !== reviewtype_Common;

/** What goes with its row stays as it was removed: it may come back. */
const isToGo = (control: ContentControl): boolean =>
  isInRowToGo(control.getBlocks?.()[0] ?? (control as CInlineLevelSdt));

/** Whether changes of its text wait for somebody to accept or reject them. */
function hasOpenChanges(control: ContentControl): boolean {
  const members = 'members' in control ? (control as SurroundingControl).members : [control];
  return members.some((one) =>
    ('Row' in one ? (one as CTableCell).Content : (one as Text)).CheckRunContent(isOpenChange),
  );
}

/**
 * Controls can show a place in the data that the document carries, or what the document says about itself. When it is
 * opened the data counts, afterwards the control that was changed last: data and other controls of the place follow it.
 * One that comes later, as with the title page of another document, shows what this document says already.
 */
export class BoundData {
  readonly manager: CustomXmlManager;
  /** The controls that show data; looked for anew once more than letters has changed. */
  private bound: ContentControl[] | null = null;
  private readonly known = new WeakSet<ContentControl>();

  constructor(private readonly document: CDocument) {
    this.manager = new CustomXmlManager(document.information);
  }

  private getBound(): ContentControl[] {
    this.bound ??= this.document
      .getAllTexts()
      .flatMap((content) => (content as CDocumentContentBase).GetAllContentControls())
      .filter((control) => control.getDataBinding());
    return this.bound;
  }

  onOpened(parts: Uint8Array | undefined): void {
    this.manager.readParts(parts);
    this.bound = null;
    // A signature holds for the text, but not for what the file says about itself: anybody may have changed that.
    const isSigned = (viewerPage()?.signaturesOfFile?.() ?? []).length > 0;
    for (const control of this.getBound()) {
      this.known.add(control);
      // What was there before must not be lost.
      if (isToGo(control) || hasOpenChanges(control) || (isSigned && showsProperties(control))) continue;
      const place = this.findPlace(control);
      if (place) control.showStoredText(place.getText());
    }
  }

  /** The bound controls whose content was changed, the innermost first. */
  private touchedBy(changes: readonly CChangesBase[]): ContentControl[] {
    if (this.bound && changes.some(concernsControls)) this.bound = null;
    return [...controlsChangedBy(changes)].filter((control) => control.getDataBinding());
  }

  /** A command has changed the document: what shows the same places follows. It belongs to the same step. */
  followChanges(changes: readonly CChangesBase[]): void {
    const touched = this.touchedBy(changes);
    const isInformed = changes.some((change) => (change.Class as object) instanceof CCore);
    if (touched.length === 0 && !isInformed) return;
    const done = new Set<string>();
    for (const source of touched) {
      const place = placeOf(source);
      if (done.has(place) || !source.IsInDocument()) continue;
      done.add(place);
      if (!this.known.has(source)) {
        this.known.add(source);
        if (this.findPlace(source)?.getText()) {
          this.showData(source);
          continue;
        }
      }
      // Formatted text goes into the data when a file is made.
      if (source.getStoredText() === null) source.getDataBinding()!.isDataOlder = true;
      this.manager.updateDataBinding(source);
      this.showPlace(source, place);
    }
    if (!isInformed) return;
    for (const control of this.getBound())
      if (placeOf(control).startsWith(coreItemId) && !done.has(placeOf(control))) this.showData(control);
  }

  private showPlace(source: ContentControl, place: string): void {
    for (const control of this.getBound()) if (control !== source && placeOf(control) === place) this.showData(control);
  }

  private findPlace(control: ContentControl): ReturnType<CustomXmlManager['getContentByDataBinding']> {
    return this.manager.getContentByDataBinding(control.getDataBinding()!, control);
  }

  private showData(control: ContentControl): void {
    const found = isToGo(control) ? null : this.findPlace(control);
    if (found) control.showStoredText(found.getText());
  }

  /** What was changed back has brought its controls along: only the data is left to follow. */
  followChangesBack(changes: readonly CChangesBase[]): void {
    for (const control of this.touchedBy(changes)) {
      if (!control.IsInDocument()) continue;
      this.known.add(control);
      if (control.getStoredText() === null) control.getDataBinding()!.isDataOlder = true;
      ExecuteNoHistory(() => this.manager.updateDataBinding(control), this, []);
    }
  }
}
