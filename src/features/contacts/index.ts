export {
  type Contact,
  contactOf,
  isFollowedBy,
  isFollowing,
  isReservedUid,
  listContacts,
  newContact,
  Relation,
  relationChanged,
} from './contacts';
export { checkRelation, followAndTell, followUser, myContactsCount, unfollowUser } from './following';
export { findOnline, hasDeletedAccount, presenceOf, roomIdOf } from './presence';
