export { isReading, openChatsInRoom, toChatByUid } from './openChat';
export { sendMessage } from './sending/sending';
export { chats, pinChat, removeChat } from './store/chats';
export { type ChatPeer, groupPeer, peerOfSession, sessionIdOf, userPeer } from './store/session';
export { tellsOfRemoval } from './store/visibility';
export { keepGroupMessages, leaveGroupMessages } from './syncing/messaging';
