export { hasUnreadAnnouncement, keepAnnouncementTimes, markAnnouncementRead } from './announcements';
export { hasNewApplications, keepApplications, latestApplication } from './applications';
export { groups, isNotificationOff, keepGroups } from './groups';
export { fetchGroupRole, groupRoleOf } from './roles';
