import type { CMemory } from '../base/memory/CMemory.ts';
import { decodeXml, encodeXml } from './entities.ts';
import { EasySAXEvent, type StaxParser } from './StaxParser.ts';

type Member = object;
/** Reads a child itself, or leaves it by answering nothing. */
export type ElementReader = (reader: StaxParser, name: string) => Member | null | undefined;

interface WritableNode {
  toXml(writer: CMemory, name: string): void;
}

/** XML that the model does not know, kept so that it can be written back. Names keep their prefixes. */
export class CT_XmlNode {
  /** Attributes as they were written, entities and all. */
  attributes: Record<string, string> = Object.create(null);
  /** Children by name; several of one name as a list. */
  members: Record<string, Member | Member[]> = Object.create(null);
  text: string | undefined = undefined;
  elemReader: ElementReader;

  constructor(elemReader: ElementReader = () => undefined) {
    this.elemReader = elemReader;
  }

  readAttr(reader: StaxParser): void {
    while (reader.MoveToNextAttribute()) {
      // The value may have stood in single quotes.
      this.attributes[reader.GetName()] = reader.GetValue().replaceAll('"', '&quot;');
    }
  }

  private addMember(name: string, member: Member): void {
    const known = this.members[name];
    if (known === undefined) this.members[name] = member;
    else if (Array.isArray(known)) known.push(member);
    else this.members[name] = [known, member];
  }

  /** Reads the current element. Nested elements wait on a list rather than on the call stack: they may be very deep. */
  fromXml(reader: StaxParser): void {
    this.readAttr(reader);
    const open: CT_XmlNode[] = [this];
    while (open.length > 0 && reader.Read()) {
      const node = open.at(-1)!;
      switch (reader.GetEventType()) {
        case EasySAXEvent.START_ELEMENT: {
          const name = reader.GetName();
          const known = node.elemReader(reader, reader.GetNameNoNS());
          if (known) {
            node.addMember(name, known);
            break;
          }
          const child = new CT_XmlNode();
          node.addMember(name, child);
          child.readAttr(reader);
          open.push(child);
          break;
        }
        case EasySAXEvent.CHARACTERS:
          node.text = (node.text ?? '') + decodeXml(reader.GetValue());
          break;
        case EasySAXEvent.CDATA:
          node.text = (node.text ?? '') + decodeXml(encodeXml(reader.GetValue()));
          break;
        case EasySAXEvent.END_ELEMENT:
          open.pop();
          break;
      }
    }
  }

  private writeStart(writer: CMemory, name: string): void {
    writer.WriteXmlNodeStart(name);
    for (const [key, value] of Object.entries(this.attributes)) {
      writer.WriteXmlNullableAttributeString(key, value);
    }
    writer.WriteXmlAttributesEnd();
  }

  toXml(writer: CMemory, name: string): void {
    type Step = { name: string; member: Member } | { name: string; ended: CT_XmlNode };
    const steps: Step[] = [{ name, member: this }];
    for (let step = steps.pop(); step; step = steps.pop()) {
      if ('ended' in step) {
        if (step.ended.text !== undefined) writer.WriteXmlStringEncode(step.ended.text);
        writer.WriteXmlNodeEnd(step.name);
      } else if (step.member instanceof CT_XmlNode) {
        const node = step.member;
        node.writeStart(writer, step.name);
        steps.push({ name: step.name, ended: node });
        const children = Object.entries(node.members).flatMap(([childName, members]) =>
          (Array.isArray(members) ? members : [members]).map((member) => ({ name: childName, member })),
        );
        steps.push(...children.reverse());
      } else {
        (step.member as WritableNode).toXml(writer, step.name);
      }
    }
  }
}
