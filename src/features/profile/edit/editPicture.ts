import { refreshMyProfile } from '#features/account';
import { chooseAvatar, uploadAvatar } from '#features/account/register/avatar';
import { runWithLoading, showLocalizedToast } from '#ui/overlay';

/** Lets people choose another picture of themselves. */
export const editPicture = () =>
  chooseAvatar(async (picture) => {
    if (!(await runWithLoading(() => uploadAvatar(picture)))) return showLocalizedToast('camera_check_upload_fail_toast');
    await refreshMyProfile();
    showLocalizedToast('ladder_players_save_success');
  });
