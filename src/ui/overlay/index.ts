export { type Question, showAppDialog, showTwoButtonDialog } from './dialogs';
export { runWithLoading, showLoading } from './loading';
export { type SheetAction, showActionSheet } from './showActionSheet';
export { leaveInPeaceWhile, showInTurn } from './showInTurn';
export { showSheet } from './showSheet';
export { showLocalizedToast, showRequestError, showToast } from './toast';
