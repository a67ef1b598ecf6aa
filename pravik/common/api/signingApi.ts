import { fromBase64, toBase64 } from '../base/codecs/plainBase64.ts';
import { g_image_loader } from '../base/globals.ts';
import { methodsOf } from '../base/methods.ts';
import { type CertificateInfo, type FileSignature, viewerPage } from '../base/viewerPage.ts';
import { keepPicture } from '../images/uploadImages.ts';
import { CSignatureDrawer } from '../shapes/create/CSignatureDrawer.ts';
import type { EditorApiBase } from './EditorApiBase.ts';

const noCertificate: CertificateInfo = { id: '', name: '', date: '' };
/** How a name stands on a line that came without a picture of it. */
const usualLetters = { font: 'Times New Roman', size: 24 };

/** The day of a signature, to be written like a name. */
function dayOf(signature: FileSignature): FileSignature {
  const day = new Date(signature.time);
  return { ...signature, text: Number.isNaN(day.getTime()) ? '' : day.toLocaleDateString(), image: '' };
}

/** What somebody signs with: why, and the name on the line that is selected, as a picture, too. */
export interface SignatureSettings {
  readonly purpose: string;
  readonly name?: string;
  readonly picture?: Blob;
}

/** A name on a line: the address of its picture, null until that is there. */
export interface WrittenName {
  address: string | null;
  coming: Promise<void>;
}

/** Signs the document's file. Only the page around the editor sees the person's certificate and its key. */
export const signingApi = methodsOf<EditorApiBase>()({
  kwe_canSign(): boolean {
    return viewerPage()?.canSign?.() ?? false;
  },

  /** "on_signature_defaultcertificate_ret" tells the certificate that was used last; one without an id stands for none. */
  kwe_GetDefaultCertificate(): void {
    this.sendEvent('on_signature_defaultcertificate_ret', viewerPage()?.certificateInUse?.() ?? noCertificate);
  },

  /** Lets the person choose a certificate; "on_signature_selectsertificate_ret" tells it. */
  kwe_SelectCertificate(): void {
    viewerPage()?.chooseCertificate?.((chosen) => this.sendEvent('on_signature_selectsertificate_ret', chosen));
  },

  /** Signs with a certificate, on the line that is selected if it is. Ends once somebody has the file. */
  async kwe_Sign(certificate: string, { purpose, name = '', picture }: SignatureSettings): Promise<boolean> {
    const line = (name && this.kwe_getSignatureLine()?.id) || '';
    const image = picture && line ? toBase64(new Uint8Array(await picture.arrayBuffer())) : '';
    const words = { line, text: line && name, image, purpose };
    const isSigned = (await viewerPage()?.signDocument?.(certificate, words)) ?? false;
    if (isSigned) this.kwe_updateSignatures();
    return isSigned;
  },

  /** The document's file has other signatures: "kwe_onUpdateSignatures" follows. */
  kwe_updateSignatures(): void {
    this.sendEvent('kwe_onUpdateSignatures');
    // Their names stand in the document.
    this.onFontsArrived();
  },

  /**
   * The address of the name that stands on a line, or of the day on which it was written. Null where nobody has signed what
   * the document says now, and until the picture is there.
   */
  pictureOfSignature(line: string, isDay = false): string | null {
    const signatures = this.isDocumentModified() ? [] : viewerPage()?.signaturesOfFile?.();
    const signature = signatures?.find((one) => one.line === line && one.state !== 'invalid');
    return signature ? this.writtenName(isDay ? dayOf(signature) : signature).address : null;
  },

  /** Names leave their lines while the document is another one than was signed. */
  followSigned(isModified: boolean): void {
    if (isModified === this.hidesNames) return;
    this.hidesNames = isModified;
    // A change may be under way.
    if (this.writtenNames.size > 0) setTimeout(() => this.onFontsArrived());
  },

  /** What somebody has written on a line, from the first time that it is asked for. */
  writtenName(signature: FileSignature): WrittenName {
    const key = signature.image || signature.text;
    const known = this.writtenNames.get(key);
    if (known) return known;
    const name: WrittenName = { address: null, coming: Promise.resolve() };
    this.writtenNames.set(key, name);
    if (key) name.coming = this.bringWrittenName(name, signature);
    return name;
  },

  async bringWrittenName(name: WrittenName, { text, image }: FileSignature): Promise<void> {
    const drawer = new CSignatureDrawer();
    const bytes = image ? fromBase64(image) : null;
    const shown = bytes && (await createImageBitmap(new Blob([bytes])).catch(() => null));
    if (shown) drawer.setPicture(shown);
    // Other programs also draw names in ways that no page shows: then the letters do.
    else await drawer.setText(text, usualLetters.font, usualLetters.size, true, false);
    const { url: address } = keepPicture(new Uint8Array(await (await drawer.toPicture()).arrayBuffer()), 'image/png')!;
    if (!address) return;
    await new Promise<void>((done) => g_image_loader.LoadImagesWithCallback([address], () => done()));
    name.address = address;
    this.onFontsArrived();
  },

  /** Waits for the names on all lines, also on those that nobody has seen yet. */
  async finishWrittenNames(): Promise<void> {
    const signatures = viewerPage()?.signaturesOfFile?.() ?? [];
    const signed = signatures.filter(({ line, state }) => line && state !== 'invalid');
    const written = signed.flatMap((signature) => [signature, dayOf(signature)]);
    await Promise.all(written.map((one) => this.writtenName(one).coming));
  },
});
