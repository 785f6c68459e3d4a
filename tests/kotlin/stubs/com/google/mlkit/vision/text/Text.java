package com.google.mlkit.vision.text;

import android.graphics.Point;
import java.util.List;
import org.jetbrains.annotations.Nullable;

public class Text {
  public List<TextBlock> getTextBlocks() { return null; }

  public static class TextBlock {
    public List<Line> getLines() { return null; }
  }

  public static class Line {
    public String getText() { return null; }
    @Nullable public Point[] getCornerPoints() { return null; }
  }
}
