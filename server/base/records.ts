import { create, type DescMessage, type MessageInitShape, toBinary } from '@bufbuild/protobuf';
import { Code } from '@connectrpc/connect';
import { refusal } from './refusal';

/** Far more than an app has to say in one, and little enough to be sent to everybody whom it concerns. */
const LONGEST = 16_000;

/** A record as it is stored in a row. */
export function packed<Schema extends DescMessage>(schema: Schema, record: MessageInitShape<Schema>, longest = LONGEST): Uint8Array {
  const bytes = toBinary(schema, create(schema, record));
  if (bytes.length > longest) throw refusal(Code.InvalidArgument, 'TEXT_TOO_LONG', 'This text is too long');
  return bytes;
}
