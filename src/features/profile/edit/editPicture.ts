/*
 * Gives chooseAvatar an upload handler and a check for moving pictures. Once the upload has
 * succeeded, the new face is forgotten before the profile is reloaded, and success is told last.
 */
import { refreshMyProfile } from '#features/account';
import { chooseAvatar, uploadAvatar } from '#features/account/register/avatar';
import { forgetNewFace } from '#features/account/register/newFace';
import { vipState } from '#features/people/vip';
import { runWithLoading, showLocalizedToast } from '#ui/overlay';

/**
 * Needs both an enabled VIP and a level above 0; a refusal also shows the reason.
 */
function mayMove(): boolean {
  const { enabled, level } = vipState.peek();
  if (enabled && level > 0) return true;
  showLocalizedToast('svip_can_upload_gif');
  return false;
}

/** Lets people choose another picture of themselves; that of a VIP may move. */
export const editPicture = () =>
  chooseAvatar(async (picture) => {
    if (!(await runWithLoading(() => uploadAvatar(picture)))) return showLocalizedToast('camera_check_upload_fail_toast');
    forgetNewFace();
    await refreshMyProfile();
    showLocalizedToast('ladder_players_save_success');
  }, mayMove);
