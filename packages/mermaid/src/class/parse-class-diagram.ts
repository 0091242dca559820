import { parseClassMember, type ClassMember } from './parse-class-member.ts';
import { parseClassRelationship, type ClassRelationship } from './parse-class-relationship.ts';

export interface ClassNode {
  id: string;
  /** The id, with the type parameter of a generic class: `Box<T>`. */
  label: string;
  /** Such as "interface" or "abstract". */
  annotation?: string;
  attributes: ClassMember[];
  methods: ClassMember[];
}

/** Known, but not drawn. */
interface ClassNamespace {
  name: string;
  classIds: string[];
}

export interface ClassDiagram {
  /** In the order in which they are first named. */
  classes: ClassNode[];
  relationships: ClassRelationship[];
  namespaces: ClassNamespace[];
}

const ANNOTATION = /^<<(\w+)>>$/;
const NAMESPACE = /^namespace\s+(\S+)\s*\{$/;
/** A class of styles behind the name says nothing here. */
const CLASS = /^class\s+([^\s{}:[\]~]+(?:\s*~.+~)?)(?::::[\w-]+)?\s*(\{(?:\s*(?:<<(\w+)>>)?\s*\})?)?$/;
const GENERIC = /^([^\s~]+)\s*~(.+)~$/;
const MEMBER = /^([^\s:]+)\s*:(?!:)\s*(.+)$/;

/** Reads the lines of a class diagram, its header first, and leaves out what it cannot read. */
export function parseClassDiagram(lines: string[]): ClassDiagram {
  const classes = new Map<string, ClassNode>();
  const relationships: ClassRelationship[] = [];
  const namespaces: ClassNamespace[] = [];
  let body: ClassNode | undefined;
  let namespace: ClassNamespace | undefined;

  /** Takes a name as written, with a type parameter or without: `Box~T~`. */
  const findClass = (name: string): ClassNode => {
    const [, id = name, parameter] = GENERIC.exec(name) ?? [];
    const found = classes.get(id) ?? { id, label: id, attributes: [], methods: [] };
    if (parameter) found.label = `${id}<${parameter}>`;
    classes.set(id, found);
    return found;
  };

  for (const line of lines.slice(1)) {
    if (body) {
      const [, annotation] = ANNOTATION.exec(line) ?? [];
      if (line === '}') body = undefined;
      else if (annotation) body.annotation = annotation;
      else addMember(body, line);
      continue;
    }
    const [, name] = NAMESPACE.exec(line) ?? [];
    if (name) {
      namespace = { name, classIds: [] };
      continue;
    }
    if (line === '}' && namespace) {
      namespaces.push(namespace);
      namespace = undefined;
      continue;
    }
    const [, declared, opening, annotation] = CLASS.exec(line) ?? [];
    if (declared) {
      const found = findClass(declared);
      if (opening === '{') body = found;
      if (annotation) found.annotation = annotation;
      namespace?.classIds.push(found.id);
      continue;
    }
    const [, owner, member = ''] = MEMBER.exec(line) ?? [];
    if (owner && !/--|\.\.\|?>/.test(member)) {
      addMember(findClass(owner), member);
      continue;
    }
    const relationship = parseClassRelationship(line);
    if (!relationship) continue;
    const [from, to] = [findClass(relationship.from), findClass(relationship.to)];
    relationships.push({ ...relationship, from: from.id, to: to.id });
  }
  return { classes: [...classes.values()], relationships, namespaces };
}

function addMember({ attributes, methods }: ClassNode, text: string): void {
  const member = parseClassMember(text);
  if (member) (member.isMethod ? methods : attributes).push(member);
}
