export { isPushConnected, subscribeRoomPush } from './pushStream';
export { subscribePush } from './subscribe';
