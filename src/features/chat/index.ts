export { type Conversation, conversation } from './conversation/conversation';
export { toChatByUid } from './openChat';
export { sendFailed, sendMessage } from './sending/sending';
export { type ChatInfo, chats, removeChat } from './store/chats';
export { type ChatPeer, groupPeer, peerOfSession, sessionIdOf, userPeer } from './store/session';
export { keepGroupMessages, leaveGroupMessages } from './syncing/messaging';
