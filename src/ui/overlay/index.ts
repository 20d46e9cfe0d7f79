export { type Question, showAppDialog, showTwoButtonDialog } from './dialogs';
export { hideLoading, runWithLoading, showLoading } from './loading';
export { type SheetAction, showActionSheet } from './showActionSheet';
export { showInTurn } from './showInTurn';
export { showSheet } from './showSheet';
export { showLocalizedToast, showRequestError, showToast } from './toast';
