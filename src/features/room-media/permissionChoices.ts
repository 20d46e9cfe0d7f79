import { PlayPermission } from '#proto/core/enums_pb';

/** What the owner can choose from, for music and films alike. */
export const permissionChoices = {
  all: [PlayPermission.PLAY_PERMISSION_CHANNEL_OWNER, PlayPermission.PLAY_PERMISSION_ADMIN],
  owner: [PlayPermission.PLAY_PERMISSION_CHANNEL_OWNER],
};
