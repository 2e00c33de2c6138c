// Angles, bearings and distances. Angles are in degrees; y grows downwards.
#pragma once

float DegToRad(float degrees);
float RadToDeg(float radians);
/// Into 0 up to 360.
float NormalizeAngle(float degrees);

/// Directions 0 to 7 are the eighths of the circle.
int AngleToDirection(int degrees);
int DirectionToAngle(int direction);

/// 0 degrees moves toward +x, 90 toward -y.
void MovePoint(float& x, float& y, float degrees, float distance);
double Distance(double x1, double y1, double x2, double y2);

/// From point 1 to point 2: 0 is toward -x, 90 toward +y.
float Bearing(int x1, int y1, int x2, int y2);
/// The angle with which MovePoint goes from point 1 toward point 2.
float BearingReverse(int x1, int y1, int x2, int y2);
