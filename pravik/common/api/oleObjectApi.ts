import type { EmbeddedFile } from '#converter/compound/embeddedFile.ts';
import { historydescription_Spreadsheet_SetGraphicObjectsProps } from '../base/codes/historyDescriptions.ts';
import { isSameBytes } from '../base/memory/isSameBytes.ts';
import { methodsOf } from '../base/methods.ts';
import { g_dKoef_mm_to_pix } from '../base/units.ts';
import { viewerPage } from '../base/viewerPage.ts';
import { COleObject, SPREADSHEET_APPLICATION_ID } from '../shapes/objects/COleObject.ts';
import { type EditedWorkbook, keepShownCells, takeWorkbook } from '../shapes/objects/embeddedWorkbook.ts';
import type { EditorApiBase } from './EditorApiBase.ts';

/**
 * Objects of other programs in the document. "kwe_onOleObject" (object) asks to offer the file of one, and
 * "kwe_onConvertEquationToMath" (object) whether an old equation should become one that can be edited.
 */
export const oleObjectApi = methodsOf<EditorApiBase>()({
  /** The file in an object, with its name; null where the object lies elsewhere. */
  async kwe_getOleFile({ m_aBinaryData, m_sData, m_sObjectFile }: COleObject): Promise<EmbeddedFile | null> {
    const bytes = m_aBinaryData.length ? m_aBinaryData : new TextEncoder().encode(m_sData ?? '');
    if (!bytes.length) return null;
    const { embeddedFile } = await import('#converter/compound/embeddedFile.ts');
    return embeddedFile(bytes, m_sObjectFile);
  },
  /** The selected object, if somebody may edit the workbook in it. */
  getSelectedOleTable(): COleObject | null {
    const controller = this.getGraphicController();
    const [object, ...others] = controller?.getSelectedArray() ?? [];
    if (!(object instanceof COleObject) || others.length || !controller?.drawingObjects.canEdit()) return null;
    return object.canEditTableOleObject() ? object : null;
  },
  kwe_canEditOleTable(): boolean {
    return viewerPage()?.editEmbeddedWorkbook !== undefined && this.getSelectedOleTable() !== null;
  },
  /** Opens the workbook in an object over the document. What comes of it is one step to undo. */
  async kwe_editOleTableInFrameEditor(given?: COleObject | null): Promise<void> {
    const object = given ?? this.getSelectedOleTable();
    if (!object) return;
    const page = viewerPage();
    const file = await this.kwe_getOleFile(object);
    if (!page?.editEmbeddedWorkbook || !file?.name.endsWith('.xlsx')) {
      object.runPlugin();
      return;
    }
    const workbookNow = async (): Promise<Uint8Array | null> => (await this.kwe_getOleFile(object))?.bytes ?? null;
    const prepare = async (edited: EditedWorkbook) => {
      const { replaceEmbeddedFile } = await import('#converter/compound/embeddedFile.ts');
      // The bytes come from another window, where they are of another class.
      const bytes = replaceEmbeddedFile(object.m_aBinaryData, new Uint8Array(edited.workbook));
      return bytes && { bytes, edited, picture: edited.shown && (await keepShownCells(edited.shown)) };
    };
    await this.editNested(page.editEmbeddedWorkbook(file.bytes, workbookNow), prepare, ({ bytes, edited, picture }) =>
      this.getGraphicController()?.changeDrawings(historydescription_Spreadsheet_SetGraphicObjectsProps, () =>
        takeWorkbook(object, bytes, edited, picture),
      ),
    );
  },
  kwe_canAddOleTable(): boolean {
    return viewerPage()?.editEmbeddedWorkbook !== undefined;
  },
  /** Lets the person fill a new workbook over the document, which comes into that behind a picture of its cells. */
  async kwe_addOleTable(): Promise<void> {
    const page = viewerPage();
    if (!page?.editEmbeddedWorkbook) return;
    const { workbookOf } = await import('#converter/drawingml/charts/dataWorkbook.ts');
    const empty = workbookOf([{ formula: 'Sheet1!$A$1', values: [], areNumbers: false }])!;
    const prepare = async ({ workbook, old, shown }: EditedWorkbook) => {
      // Nobody would see an object without anything in it.
      if (!shown || (old && isSameBytes(old.png, shown.png))) return null;
      return { data: new Uint8Array(workbook), shown, picture: await keepShownCells(shown) };
    };
    await this.editNested(
      page.editEmbeddedWorkbook(empty, async () => null),
      prepare,
      ({ data, shown, picture }) => {
        const { width, height } = shown;
        const [pixWidth, pixHeight] = [width, height].map((length) => Math.round(length * g_dKoef_mm_to_pix)) as [
          number,
          number,
        ];
        const applicationId = SPREADSHEET_APPLICATION_ID;
        this.kwe_addOleObject({ width, height, pixWidth, pixHeight, picture, data, applicationId });
      },
    );
  },
  /** Gives a file from the document to the person. Nothing opens it here. */
  async kwe_giveFile({ name, bytes }: EmbeddedFile): Promise<void> {
    await viewerPage()?.giveFile?.(name, bytes);
  },
});
