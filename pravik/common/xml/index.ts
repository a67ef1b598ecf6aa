export { CT_XmlNode } from './CT_XmlNode.ts';
export { EasySAXParser } from './EasySAXParser.ts';
export { decodeXml, entity2char } from './entities.ts';
export * from './package/OpenXmlPackage.ts';
export * from './package/partTypes.ts';
export { type ParseContext, SaxParserBase } from './SaxParserBase.ts';
export { EasySAXEvent, StaxParser } from './StaxParser.ts';
export { XmlParserContext } from './XmlParserContext.ts';
export * from './XmlWriterContext.ts';
