import { CDocumentContent } from '../../../word/content/CDocumentContent.ts';
import {
  historyitem_type_Cnx,
  historyitem_type_GraphicFrame,
  historyitem_type_GroupShape,
  historyitem_type_ImageShape,
  historyitem_type_Shape,
} from '../../base/codes/objectTypes.ts';
import { SmartArtChild } from '../../base/codes/diagramBinary.ts';
import { GraphicFrameChild, GraphicObjectType, ShapeChild } from '../../base/codes/presentationBinary.ts';
import { createObject } from '../../base/ids/objectClasses.ts';
import { CBlipFill } from '../../format/fills/CBlipFill.ts';
import { CUniFill } from '../../format/fills/CUniFill.ts';
import { CSpPr } from '../../format/shape/CSpPr.ts';
import { CXfrm } from '../../format/shape/CXfrm.ts';
import { AUDIO_FILE, UniMedia, UniNvPr, VIDEO_FILE } from '../../format/shape/nonVisual.ts';
import { ExecuteNoHistory } from '../../history/ExecuteNoHistory.ts';
import type { CGraphicObjectBase } from '../objects/CGraphicObjectBase.ts';
import { CGroupShape } from '../objects/CGroupShape.ts';
import { CImageShape } from '../objects/CImageShape.ts';
import { CShape } from '../objects/CShape.ts';
import type { BinaryPPTYLoader } from './BinaryPPTYLoader.ts';
import { bodyPr } from './bodyRecords.ts';
import type { CBinaryFileWriter } from './CBinaryFileWriter.ts';
import { CKeptFrame, type KeptRecord } from './CKeptFrame.ts';
import {
  type ChildField,
  child,
  DrawingRecord,
  flag,
  type RecordForm,
  readChildRecords,
  recordEnd,
  text,
} from './DrawingRecord.ts';
import { uniFill } from './fillRecords.ts';
import { uniNvPr } from './nonVisualRecords.ts';
import { grpSpPr, shapeStyle, signatureLine, spPr, xfrm } from './shapeRecords.ts';
import { textBody } from './textRecords.ts';

/** What is not seen of a drawing, and what may not be done with it. */
function about<T extends CGraphicObjectBase>(
  objectType: number,
  set: (drawing: T, properties: UniNvPr) => void,
): ChildField<T> {
  const form = uniNvPr(objectType);
  return {
    types: [0],
    read(reader, into) {
      const properties = form.read(reader);
      set(into, properties);
      if (properties.locks !== null) into.setLocks(properties.locks);
      properties.locks = null;
    },
    write(writer, from) {
      const properties = from.getUniNvProps() ?? ExecuteNoHistory(() => new UniNvPr(), null, []);
      properties.locks = from.locks;
      writer.WriteRecord1(0, properties, () => form.write(writer, properties));
      properties.locks = null;
    },
  };
}

const macroText = new DrawingRecord<{ name?: string }>(() => ({}), [text(0, 'name')]);
const macro: ChildField<CGraphicObjectBase> = {
  types: [ShapeChild.Macro],
  read: (reader, into) => into.setMacro(macroText.read(reader).name),
  write: (writer, from) =>
    writer.WriteRecord2(ShapeChild.Macro, from.macro, (name) => macroText.write(writer, { name })),
};

/** A value behind the number of an attribute, without a block around both. */
const bare = <T>(
  type: number,
  read: (reader: BinaryPPTYLoader, into: T) => void,
  write: (writer: CBinaryFileWriter, from: T) => boolean,
): ChildField<T> => ({
  types: [type],
  read(reader, into) {
    const end = recordEnd(reader.stream);
    reader.stream.Skip2(1);
    read(reader, into);
    reader.stream.Seek2(end);
  },
  write(writer, from) {
    const start = writer.pos;
    writer.StartRecord(type);
    writer.WriteUChar(0);
    const isWritten = write(writer, from);
    writer.EndRecord();
    if (!isWritten) writer.pos = start;
  },
});

const endlessHeight = 20_000;

/** The text of a shape in a text document is a content of that. */
const documentText: ChildField<CShape> = {
  types: [ShapeChild.DocumentText],
  read(reader, into) {
    const { stream, BaseReader } = reader;
    const end = recordEnd(stream);
    if (BaseReader) {
      const content = new CDocumentContent(into, 0, 0, 0, endlessHeight, false, false);
      content.SetLogicDocument(BaseReader.document);
      BaseReader.readText(stream.cur, end - stream.cur, content);
      into.setTextBoxContent(content);
    }
    stream.Seek2(end);
  },
  write: (writer, { textBoxContent }) =>
    writer.WriteRecord2(ShapeChild.DocumentText, textBoxContent, (content) =>
      writer.writeDocumentText?.(content, writer),
    ),
};

/** A fill that says no more than how opaque it is goes with what it is opaque of. */
const shownProperties: ChildField<CShape> = {
  ...child<CShape, CSpPr>(ShapeChild.Properties, 'spPr', spPr),
  write(writer, { spPr: properties, brush }) {
    const fill = properties?.Fill;
    const isIncomplete = fill && !fill.fill && fill.transparent !== undefined && fill.transparent !== 255;
    if (isIncomplete && brush) properties.Fill = brush;
    writer.StartRecord(ShapeChild.Properties);
    if (properties) spPr.write(writer, properties);
    writer.EndRecord();
    if (isIncomplete) properties!.Fill = fill;
  },
};

/** The class of a kind that an editor may bring along, or else one that shows it. */
const made = <T extends CGraphicObjectBase>(objectType: number, usual: () => T): T =>
  (createObject(objectType) as T | null) ?? usual();

const shapeOf = (objectType: number): DrawingRecord<CShape> =>
  new DrawingRecord<CShape>(
    () => made(objectType, () => new CShape()),
    objectType === historyitem_type_Cnx ? null : [flag(0, 'useBgFill')],
    [
      about(objectType, (shape, properties) => shape.setNvSpPr(properties)),
      shownProperties,
      child(ShapeChild.Style, 'style', shapeStyle),
      child(ShapeChild.TextBody, 'txBody', textBody),
      documentText,
      child(ShapeChild.DocumentBodyPr, 'bodyPr', bodyPr),
      child(ShapeChild.TextFrame, 'txXfrm', xfrm),
      child(ShapeChild.SignatureLine, 'signatureLine', signatureLine),
      bare(
        ShapeChild.ModelId,
        ({ stream }, into) => into.setModelId(stream.GetString2()),
        (writer, { modelId }) => {
          writer.WriteString2(modelId ?? '');
          return modelId !== null;
        },
      ),
      bare(
        ShapeChild.TextLock,
        ({ stream }, into) => into.setFLocksText(stream.GetBool()),
        (writer, { fLocksText }) => {
          writer.WriteBool(fLocksText);
          return fLocksText !== null;
        },
      ),
      macro,
    ],
  );
const shape = shapeOf(historyitem_type_Shape);
const connector = shapeOf(historyitem_type_Cnx);

// Pictures

const mediaFile = new DrawingRecord<UniMedia>(() => new UniMedia(), [text(0, 'media')]);
const pictureFill: ChildField<CImageShape> = {
  types: [1],
  read(reader, into) {
    const fill = uniFill.read(reader)?.fill;
    if (fill instanceof CBlipFill) into.setBlipFill(fill);
  },
  write: (writer, { blipFill }) =>
    writer.WriteRecord1(1, blipFill, () => {
      const fill = new CUniFill();
      fill.fill = blipFill ?? undefined;
      uniFill.write(writer, fill);
    }),
};
const playedFile: ChildField<CImageShape> = {
  types: [5],
  read(reader, into) {
    reader.playedFile = mediaFile.read(reader).media ?? null;
    into.nvPicPr?.nvPr?.setUniMedia(null);
  },
  write(writer, { nvPicPr }) {
    const media = nvPicPr?.nvPr?.unimedia;
    if (media && isPlayed(media)) writer.WriteRecord1(5, media, (value) => mediaFile.write(writer, value));
  },
};
const isPlayed = ({ type, media }: UniMedia): boolean => (type === VIDEO_FILE || type === AUDIO_FILE) && !!media;
