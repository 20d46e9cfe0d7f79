export { type Contact, contactOf, isFollowedBy, isFollowing, listContacts, Relation } from './contacts';
export { checkRelation, followUser, myContactsCount, unfollowUser } from './following';
export { presenceOf, roomIdOf } from './presence';
