import { g_oDocumentUrls } from '../../base/globals.ts';

/** What a desktop host offers the page. */
interface DesktopHost {
  readonly CryptoMode?: number;
  IsLocalFile?(): boolean;
  IsFilePrinting?(): boolean;
}

/** Whether a desktop host prints a document that does not lie on this machine. */
export function isCloudPrintingUrl(): boolean {
  const host = (globalThis as { KweDesktopEditor?: DesktopHost }).KweDesktopEditor;
  if (!host?.IsLocalFile || !host.IsFilePrinting) return false;
  if (host.CryptoMode !== undefined && host.CryptoMode > 0) return false;
  return !host.IsLocalFile() && host.IsFilePrinting();
}

/** A picture shown as SVG is printed from the WMF or EMF file that it was made from, where the document has one. */
export function getCloudPrintingUrl(url: string): string {
  const local = g_oDocumentUrls.getImageLocal(url);
  if (!local?.endsWith('.svg')) return url;
  const name = local.slice(0, -3);
  return g_oDocumentUrls.getImageUrl(`${name}wmf`) ?? g_oDocumentUrls.getImageUrl(`${name}emf`) ?? url;
}
