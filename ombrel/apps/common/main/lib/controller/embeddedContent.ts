import type { CMediaData } from '#pravik/common/shapes/objects/CMediaData.ts';
import type { COleObject } from '#pravik/common/shapes/objects/COleObject.ts';
import type { kwe_docs_api } from '#pravik/word/api/kwe_docs_api.ts';
import { loadPart } from '../component/loadPart.ts';
import { alert, confirm, warning } from '../component/messageBoxes.ts';
import { NotificationCenter } from '../core/NotificationCenter.ts';
import { texts } from '../util/Locale.ts';
import { strings } from '../util/strings.ts';
import type { ScreenPlace } from '../view/media/MediaPlayer.ts';

const t = texts('Common.Controllers.EmbeddedContent', {
  textFile: 'The document contains this file:\n{0} ({1})',
  textSave: 'Save',
  textCancel: 'Cancel',
  textLinked: 'The object is not in the document. It lies elsewhere:\n{0}',
  textNothing: 'The document contains only a picture of this object.',
  textNotSaved: 'The file could not be saved.',
  textConvertEquation:
    'This equation was made with an old version of the equation editor. To edit it, it must become an equation of the document.\nConvert it now?',
  textApplyAll: 'Convert all equations of the document',
  textBytes: '{0} bytes',
  textKilobytes: '{0} KB',
  textMegabytes: '{0} MB',
});

/** An engine whose documents hold objects of other programs. */
type ObjectEngine = Pick<
  kwe_docs_api,
  'kwe_registerCallback' | 'kwe_getOleFile' | 'kwe_giveFile' | 'kwe_ConvertEquationToMath'
>;
/** One whose documents have films and sounds as well. */
export type ContentEngine = ObjectEngine & Pick<kwe_docs_api, 'WordControl'>;

function sizeText(bytes: number): string {
  if (bytes < 1000) return strings.format(t.textBytes, bytes);
  const isLarge = bytes >= 1_000_000;
  const size = bytes / (isLarge ? 1_000_000 : 1000);
  return strings.format(isLarge ? t.textMegabytes : t.textKilobytes, size < 10 ? size.toFixed(1) : Math.round(size));
}

/** Offers the file in an object. Nothing is opened: what it may do is up to the program that the person chooses. */
async function offerFile(api: ObjectEngine, object: COleObject): Promise<void> {
  const file = await api.kwe_getOleFile(object);
  if (!file) {
    const { m_sDataLink: link } = object;
    warning({ msg: link ? strings.format(t.textLinked, link) : t.textNothing });
    return;
  }
  confirm({
    msg: strings.format(t.textFile, file.name, sizeText(file.bytes.length)),
    buttons: [
      { value: 'save', caption: t.textSave },
      { value: 'cancel', caption: t.textCancel },
    ],
    primary: 'save',
    callback: (answer) => {
      if (answer === 'save') api.kwe_giveFile(file).catch(() => warning({ msg: t.textNotSaved }));
      NotificationCenter.trigger('edit:complete');
    },
  });
}

/** Asks whether an old equation becomes one that can be edited. */
function askForEquation(api: ObjectEngine, equation: COleObject): void {
  alert({
    msg: t.textConvertEquation,
    width: 500,
    iconCls: 'warn',
    buttons: ['yes', 'cancel'],
    primary: 'yes',
    dontshow: true,
    textDontShow: t.textApplyAll,
    callback: (answer, isAll) => {
      if (answer === 'yes') api.kwe_ConvertEquationToMath(equation, isAll);
      NotificationCenter.trigger('edit:complete');
    },
  });
}

/** Where a picture is seen at the moment; nothing once it is gone. */
function placeOf(api: ContentEngine, data: CMediaData): ScreenPlace | null {
  const drawing = data.getDrawing();
  const view = api.WordControl.m_oDrawingDocument;
  const { transform, extX, extY } = drawing;
  const page = (drawing.group?.getMainGroup() ?? drawing).pageIndex;
  if (drawing.bDeleted || page < 0) return null;
  const middle = view.ConvertCoordsToCursorWR(extX / 2, extY / 2, page, transform);
  const scale = 1 / view.GetMMPerDot(1);
  const [width, height] = [extX * scale, extY * scale];
  return { left: middle.X - width / 2, top: middle.Y - height / 2, width, height };
}

async function play(api: ContentEngine, data: CMediaData, pages: HTMLElement): Promise<void> {
  const part = await loadPart(() => import('../view/media/MediaPlayer.ts'));
  if (!part) return;
  const { MediaPlayer } = part;
  // In a show, films play together where the slides say so. Here somebody only looks what they are.
  MediaPlayer.stopAll(data);
  MediaPlayer.play(document.body, data, () => {
    const place = placeOf(api, data);
    return place && { ...place, view: pages.getBoundingClientRect() };
  });
}

/** Answers what people ask of the objects in a document. */
export function followObjects(api: ObjectEngine): void {
  api.kwe_registerCallback('kwe_onOleObject', (object: COleObject) => void offerFile(api, object));
  api.kwe_registerCallback('kwe_onConvertEquationToMath', (object: COleObject) => askForEquation(api, object));
}

/** The same for films and sounds as well, of a document whose pages are seen in an element. */
export function followEmbeddedContent(api: ContentEngine, pages: HTMLElement): void {
  followObjects(api);
  api.kwe_registerCallback('kwe_onPlayMedia', (data: CMediaData) => void play(api, data, pages));
}
