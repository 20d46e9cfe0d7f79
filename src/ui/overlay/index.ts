export { type Question, showAppDialog, showTwoButtonDialog } from './dialogs';
export { runWithLoading, showLoading } from './loading';
export { leaveInPeaceWhile } from './occupied';
export { type SheetAction, showActionSheet } from './showActionSheet';
export { mayComeNow, showInTurn } from './showInTurn';
export { showSheet } from './showSheet';
export { showLocalizedToast, showRequestError, showToast } from './toast';
