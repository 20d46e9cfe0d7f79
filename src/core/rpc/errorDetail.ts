import type { DescMessage, MessageShape } from '@bufbuild/protobuf';
import { anyUnpack } from '@bufbuild/protobuf/wkt';
import type { ServiceError } from './serviceError';

/** Further data of one kind that the server sent with an error, such as the user who is banned. */
export function errorDetail<Schema extends DescMessage>(error: ServiceError, schema: Schema): MessageShape<Schema> | undefined {
  for (const detail of error.details) {
    const found = anyUnpack(detail, schema);
    if (found) return found;
  }
}
