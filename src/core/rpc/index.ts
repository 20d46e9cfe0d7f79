export { isOnline } from '#platform/connection/network';
export { bidiStream, type CallOptions, serverStream, unaryCall } from './call';
export { runWhenOnline } from './runWhenOnline';
export { errorCodeText, errorDetail, ServiceError, StatusCode } from './serviceError';
