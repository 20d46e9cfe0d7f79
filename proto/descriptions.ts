/**
 * What generated code describes its records with. The app can name thousands of records, and a start needs a few dozen: so a
 * file's description is read when somebody first asks one of its records, methods or enumerations something, and the files that it
 * builds on are only read when a record of theirs is met.
 */
import { createFileRegistry, type DescEnum, type DescFile, type DescMessage, fromBinary } from '@bufbuild/protobuf';
import * as codegen from '@bufbuild/protobuf/codegenv2';
import { nestedTypes, protoCamelCase } from '@bufbuild/protobuf/reflect';
import { base64Decode } from '@bufbuild/protobuf/wire';
import {
  type DescriptorProto,
  type FieldDescriptorProto,
  FieldDescriptorProto_Type,
  type FileDescriptorProto,
  FileDescriptorProtoSchema,
} from '@bufbuild/protobuf/wkt';

/** Stands for a description that is read with the first question, and inherits everything from it but what is known already. */
function whenAsked<Description extends object>(read: () => Description, known: Partial<Description> = {}): Description {
  const become = () => {
    const description = read();
    for (const name of Object.keys(known)) delete standIn[name as keyof Description];
    Object.setPrototypeOf(standIn, description);
    return description;
  };
  const standIn: Description = Object.create(
    new Proxy({}, { get: (_, name) => Reflect.get(become(), name), has: (_, name) => name in become() }),
  );
  return Object.assign(standIn, known);
}

const later =
  <Arguments extends unknown[], Description extends object>(describe: (...about: Arguments) => Description) =>
  (...about: Arguments): Description =>
    whenAsked(() => describe(...about));

export const fileDesc: typeof codegen.fileDesc = (description, others = []) =>
  whenAsked(() => {
    const file = fromBinary(FileDescriptorProtoSchema, base64Decode(description));
    const fields = fieldsOf(file.messageType);
    for (const field of fields) field.jsonName ||= protoCamelCase(field.name);
    file.dependency = others.length ? [OTHERS] : [];
    return createFileRegistry(file, () => standInFor(others, typesNamedBy(file, fields))).getFile(file.name) as DescFile;
  });
export const messageDesc = later(codegen.messageDesc) as typeof codegen.messageDesc;
export const enumDesc = later(codegen.enumDesc) as typeof codegen.enumDesc;
export const serviceDesc = later(codegen.serviceDesc) as typeof codegen.serviceDesc;

/** The one file that stands for all those that a file builds on */
const OTHERS = 'others';

type Kind = 'message' | 'enum';

const fieldsOf = (messages: readonly DescriptorProto[]): FieldDescriptorProto[] =>
  messages.flatMap(({ field, nestedType }) => [...field, ...fieldsOf(nestedType)]);

function typesNamedBy({ service }: FileDescriptorProto, fields: readonly FieldDescriptorProto[]): Map<string, Kind> {
  const names = new Map<string, Kind>();
  const add = (name: string, kind: Kind) => name && names.set(name.slice(1), kind); // after the leading dot
  for (const { typeName, type } of fields) add(typeName, type === FieldDescriptorProto_Type.ENUM ? 'enum' : 'message');
  for (const { inputType, outputType } of service.flatMap(({ method }) => method)) {
    add(inputType, 'message');
    add(outputType, 'message');
  }
  return names;
}

function standInFor(others: readonly DescFile[], names: ReadonlyMap<string, Kind>): DescFile {
  const find = (name: string) => {
    for (const file of others) {
      for (const type of nestedTypes(file)) if (type.typeName === name) return type;
    }
    throw new Error(`No file describes ${name}`);
  };
  const types = [...names].map(([typeName, kind]) =>
    whenAsked(() => find(typeName) as DescMessage | DescEnum, {
      kind,
      typeName,
      nestedEnums: [],
      nestedMessages: [],
      nestedExtensions: [],
    }),
  );
  return {
    kind: 'file',
    proto: { name: OTHERS },
    messages: types,
    enums: [],
    extensions: [],
    services: [],
    dependencies: [],
  } as unknown as DescFile;
}
