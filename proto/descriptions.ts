/**
 * What generated code describes its records with. The app can name thousands of records, and a start needs a few dozen: so a
 * file's description is read when somebody first asks one of its records, methods or enumerations something.
 */
import * as codegen from '@bufbuild/protobuf/codegenv2';

/** Stands for a description that is read with the first question, and inherits everything from it. */
function whenAsked<Description extends object>(read: () => Description): Description {
  const become = () => {
    const description = read();
    Object.setPrototypeOf(standIn, description);
    return description;
  };
  const standIn: Description = Object.create(
    new Proxy({}, { get: (_, name) => Reflect.get(become(), name), has: (_, name) => name in become() }),
  );
  return standIn;
}

const later =
  <Arguments extends unknown[], Description extends object>(describe: (...about: Arguments) => Description) =>
  (...about: Arguments): Description =>
    whenAsked(() => describe(...about));

export const fileDesc = later(codegen.fileDesc);
export const messageDesc = later(codegen.messageDesc) as typeof codegen.messageDesc;
export const enumDesc = later(codegen.enumDesc) as typeof codegen.enumDesc;
export const serviceDesc = later(codegen.serviceDesc) as typeof codegen.serviceDesc;
