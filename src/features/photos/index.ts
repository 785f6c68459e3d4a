export { attachPhotoWithNotice, type AttachPhoto } from './attach-photo';
export { ReceiptPhoto, type ReceiptPhotoProps } from './receipt-photo';
