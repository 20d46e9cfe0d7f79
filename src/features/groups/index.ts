export { hasUnreadAnnouncement, keepAnnouncementTimes, markAnnouncementRead } from './announcements';
export { groups, isNotificationOff, keepGroups } from './groups';
export { fetchGroupRole, groupRoleOf } from './roles';
