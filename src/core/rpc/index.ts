export { isOnline } from '#platform/connection/network';
export { bidiStream, isAnswerLost, unaryCall } from './call';
export { errorDetail } from './errorDetail';
export { runWhenOnline } from './runWhenOnline';
export { errorCodeText, ServiceError, StatusCode } from './serviceError';
