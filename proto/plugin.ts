/**
 * The code generator that buf runs: protoc-gen-es, with two changes. The schema puts each enumeration's own name before its values
 * ("peer_type_USER"), since Protocol Buffers wants them unique in a package. Web pages and games know the plain names, so the records'
 * JSON form must carry those. And what describes the records comes from `descriptions.ts`, which reads it only when it is needed.
 */
import { spawnSync } from 'node:child_process';
import { readFileSync } from 'node:fs';
import { fromBinary, toBinary } from '@bufbuild/protobuf';
import { base64Decode, base64Encode } from '@bufbuild/protobuf/wire';
import { type EnumDescriptorProto, FileDescriptorProtoSchema } from '@bufbuild/protobuf/wkt';
import { CodeGeneratorResponseSchema } from '@bufbuild/protobuf/wkt/google/protobuf/compiler/plugin_pb.js';

function keepPlainNames({ name, value }: EnumDescriptorProto) {
  const prefix = `${name.replace(/(?<!^)[A-Z]/g, '_$&').toLowerCase()}_`;
  for (const one of value) if (one.name.startsWith(prefix)) one.name = one.name.slice(prefix.length);
}

function withPlainNames(description: string) {
  const file = fromBinary(FileDescriptorProtoSchema, base64Decode(description));
  file.enumType.forEach(keepPlainNames);
  return base64Encode(toBinary(FileDescriptorProtoSchema, file), 'std_raw');
}

const generator = spawnSync('protoc-gen-es', { input: readFileSync(0), maxBuffer: 2 ** 28, stdio: ['pipe', 'pipe', 'inherit'] });
if (generator.error) throw generator.error;
const response = fromBinary(CodeGeneratorResponseSchema, generator.stdout);
for (const file of response.file) {
  const descriptions = `${'../'.repeat(file.name.split('/').length)}descriptions.ts`;
  file.content = file.content
    .replace(/(?<=fileDesc\(")[^"]+/, withPlainNames)
    .replace(/(?<=^import \{.*Desc \} from ")[^"]+/m, descriptions);
}
process.stdout.write(toBinary(CodeGeneratorResponseSchema, response));
