export interface QrDecodeRequest {
  id: number;
  /** A picture file, or one frame of the camera. */
  image: Blob | ImageBitmap;
  /** Takes longer, for a picture that is only looked at once. */
  thorough: boolean;
}

export interface QrDecodeAnswer {
  id: number;
  /** Of all codes in the picture. */
  texts: string[];
  /** Why it could not be searched. */
  error?: string;
}
