export { groups, isNotificationOff, keepGroups } from './groups';
export { hasUnreadAnnouncement, keepAnnouncementTimes, markAnnouncementRead } from './info/announcements';
export { hasNewApplications, keepApplications, latestApplication } from './joining/applications';
export { fetchGroupRole, groupRoleOf } from './members/roles';
