/*
 * Carries a chart as Base64 text and builds it again from that text. The constructor serialises a
 * chart space, or the setters take over texts made elsewhere; the getters then decode on each call
 * and return new objects. IsChartEx has to agree with binary, because it picks the format both for
 * writing and for reading.
 */
import { Base64 } from '../base/codecs/Base64.ts';
import { historyitem_type_ChartSpace } from '../base/codes/objectTypes.ts';
import { makeObject } from '../base/ids/objectClasses.ts';
import { CMemory } from '../base/memory/CMemory.ts';
import { CreateBinaryReader } from '../format/base/CreateBinaryReader.ts';
import { pptx_content_loader } from '../shapes/binary/pptx_content_loader.ts';
import { BinaryChartReader } from './binary/BinaryChartReader.ts';
import { BinaryChartWriter } from './binary/BinaryChartWriter.ts';
import { CChart } from './model/CChart.ts';
import { CChartSpace } from './model/CChartSpace.ts';
import { CChartData } from './model/extendedData.ts';

function textOf(write: (writer: BinaryChartWriter) => void): string {
  const memory = new CMemory();
  write(new BinaryChartWriter(memory));
  return Base64.encode(memory.GetDataUint8());
}

function readerOf(text: string): BinaryChartReader {
  // The loader is shared by all reads, so it is cleared before each one starts.
  pptx_content_loader.Clear();
  const reader = new BinaryChartReader(CreateBinaryReader(text));
  reader.curChart = {};
  return reader;
}

/** A chart on its way between editors and their interface. */
export class kwe_CChartBinary {
  binary = '';
  IsChartEx = false;
  /** The data of an extended chart. */
  binaryChartData: string | null = null;

  constructor(space: CChartSpace | null = null) {
    if (!space) return;
    // Set before textOf runs, because the callback reads it to choose the writer.
    this.IsChartEx = space.isChartEx();
    this.binary = textOf((writer) =>
      this.IsChartEx ? writer.WriteCT_ChartExSpace(space) : writer.WriteCT_ChartSpace(space),
    );
    const { chartData } = space;
    // isChartEx() is true for any space with chartData, so the constructor makes this text only
    // together with a true IsChartEx.
    if (chartData) this.binaryChartData = textOf((writer) => writer.WriteCT_ChartData(chartData));
  }

  kwe_setBinary(binary: string): void {
    this.binary = binary;
  }
  kwe_setIsChartEx(isExtended: boolean): void {
    this.IsChartEx = isExtended;
  }
  kwe_setBinaryChartData(binary: string | null): void {
    this.binaryChartData = binary;
  }

  /** A new chart that belongs to a sheet or a document. */
  getChartSpace(owner: object | null = null): CChartSpace {
    const space = makeObject(historyitem_type_ChartSpace, CChartSpace);
    // Only binary is decoded here; binaryChartData stays aside and is read through getChartData().
    const reader = readerOf(this.binary);
    if (this.IsChartEx) reader.ExternalReadCT_ChartExSpace(reader.stream.size, space, owner);
    else reader.ExternalReadCT_ChartSpace(reader.stream.size, space, owner);
    return space;
  }

  /** The chart alone, where the binary holds no more. */
  getChart(): CChart {
    const reader = readerOf(this.binary);
    return reader.readElement(this.IsChartEx ? 'ChartEx' : 'Chart', reader.stream.size, new CChart());
  }

  getChartData(): CChartData | null {
    // Null and an empty text both count as no data.
    if (!this.binaryChartData) return null;
    const reader = readerOf(this.binaryChartData);
    return reader.readElement('ChartData', reader.stream.size, new CChartData());
  }
}
