export { isPushConnected, subscribeRoomPush } from './pushStream';
export { subscribePush } from './subscribe';
export { catchUp, whenHeard, whenHeardAgain } from './whenHeard';
