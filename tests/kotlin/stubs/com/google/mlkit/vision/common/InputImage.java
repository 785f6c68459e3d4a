package com.google.mlkit.vision.common;

import android.content.Context;
import android.net.Uri;
import java.io.IOException;

public class InputImage {
  public static InputImage fromFilePath(Context context, Uri uri) throws IOException { return null; }
}
